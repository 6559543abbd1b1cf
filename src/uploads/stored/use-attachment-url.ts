import { useEffect, useState } from 'react'
import { downloadUrls } from '../page-uploads.ts'

interface StoredFile {
  /** Null until it is known. */
  url: string | null
  /** The service gives no address for it. */
  isRefused: boolean
}

function useFollowedFile(attachmentId: string | null | undefined, renewed: boolean): StoredFile {
  const [told, setTold] = useState<{ id: string; url: string | null } | null>(() => {
    const url = attachmentId && downloadUrls.knownUrl(attachmentId)
    return url ? { id: attachmentId, url } : null
  })
  useEffect(() => {
    if (!attachmentId) return undefined
    const tell = (url: string | null) =>
      // Most addresses are known when they come into view, and need no second drawing. What is
      // shown already stays when its renewal is refused.
      setTold((last) =>
        last?.id === attachmentId && (last.url === url || !url) ? last : { id: attachmentId, url },
      )
    return downloadUrls.follow(attachmentId, tell, renewed)
  }, [attachmentId, renewed])

  if (!attachmentId) return { url: null, isRefused: false }
  if (told?.id === attachmentId) return { url: told.url, isRefused: told.url === null }
  return { url: downloadUrls.knownUrl(attachmentId), isRefused: false }
}

/** Like `useAttachmentUrl`, for whoever tells the person that a file cannot be had. */
export function useStoredFile(attachmentId: string | null | undefined): StoredFile {
  return useFollowedFile(attachmentId, true)
}

/** Where a stored file can be loaded from at any moment while it is shown. Null until that is known. */
export function useAttachmentUrl(attachmentId: string | null | undefined): string | null {
  return useStoredFile(attachmentId).url
}

/** Like `useStoredFile`, for a picture that is loaded once: a new address would load it again. */
export function useSteadyFile(attachmentId: string | null | undefined): StoredFile {
  return useFollowedFile(attachmentId, false)
}

export function useSteadyAttachmentUrl(attachmentId: string | null | undefined): string | null {
  return useSteadyFile(attachmentId).url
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
