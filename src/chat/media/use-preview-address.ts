import { useEffect, useState } from 'react'
import { downloadUrls } from '#uploads/page-uploads.ts'
import { useSteadyAddress } from './use-attachment-address.ts'

/**
 * What a picture is drawn from: its thumbnail, or the original where there is none. The original may
 * be many times as large, so it waits until that is certain.
 */
export function usePreviewAddress(thumbnailId: string | null | undefined, newest: string) {
  // Null when there is none that works; undefined until that is known.
  const [thumbnail, setThumbnail] = useState<string | null | undefined>(() =>
    thumbnailId ? (downloadUrls.knownUrl(thumbnailId) ?? undefined) : null,
  )
  const [original, renewOriginal] = useSteadyAddress(newest)

  useEffect(() => {
    if (!thumbnailId || thumbnail !== undefined) return undefined
    let isShown = true
    const answer = (url: string | null) => {
      if (isShown) setThumbnail(url)
    }
    downloadUrls.getAttachmentDownloadUrl(thumbnailId).then(answer, () => answer(null))
    return () => {
      isShown = false
    }
  }, [thumbnailId, thumbnail])

  const onError = () => {
    if (thumbnail) setThumbnail(null)
    else renewOriginal()
  }
  return [thumbnail === null ? original : thumbnail, onError] as const
}
