import { useEffect, useState } from 'react'
import { downloadUrls } from '../page-uploads.ts'

function useFollowedUrl(attachmentId: string | null | undefined, renewed: boolean): string | null {
  const [told, setTold] = useState<{ id: string; url: string } | null>(() => {
    const url = attachmentId && downloadUrls.knownUrl(attachmentId)
    return url ? { id: attachmentId, url } : null
  })
  useEffect(() => {
    if (!attachmentId) return undefined
    const tell = (url: string) =>
      // Most are known when they come into view, and need no second drawing.
      setTold((last) =>
        last?.id === attachmentId && last.url === url ? last : { id: attachmentId, url },
      )
    return downloadUrls.follow(attachmentId, tell, renewed)
  }, [attachmentId, renewed])

  if (!attachmentId) return null
  return told?.id === attachmentId ? told.url : downloadUrls.knownUrl(attachmentId)
}

/** Where a stored file can be loaded from at any moment while it is shown. Null until that is known. */
export function useAttachmentUrl(attachmentId: string | null | undefined): string | null {
  return useFollowedUrl(attachmentId, true)
}

/** For a picture that is loaded once: its address stays, as a new one would load it again. */
export function useSteadyAttachmentUrl(attachmentId: string | null | undefined): string | null {
  return useFollowedUrl(attachmentId, false)
}

const WEB_ADDRESS = /^https?:\/\//i
const STORED = /^att:(.+)$/

/**
 * The address of a picture that a record names: "att:" and an attachment's id, or a web address. It
 * stays the same while the picture is shown: a new one would load every face in a list again.
 */
export function useAssetUrl(value: string | null | undefined): string | null {
  const url = useSteadyAttachmentUrl(value?.match(STORED)?.[1])
  return value && WEB_ADDRESS.test(value) ? value : url
}
