import { useCallback, useMemo } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { isSteppingBack, leaveClosingToHistory } from '#core/navigation/back-stack.ts'
import { safeMediaUrl } from '#lib/safe-media-url.ts'

/** What can lie over a page and stands in its address, each with the parameters that are its own. */
const OWN_PARAMS = {
  'media-preview': ['mediaUrl', 'mediaType', 'mediaId'],
  comments: ['messageId', 'batchId'],
  'new-chat': [],
  'group-settings': [],
  'media-gallery': [],
  'go-live': [],
  'room-settings': [],
} as const

export type UrlModalType = keyof typeof OWN_PARAMS

export function searchWithModal(
  search: string,
  type: UrlModalType,
  own: Record<string, string | null> = {},
): string {
  const params = new URLSearchParams(search)
  params.set('modal', type)
  for (const [name, value] of Object.entries(own)) {
    if (value) params.set(name, value)
    else params.delete(name)
  }
  return `?${params}`
}

/** Null when this modal is not open there. */
export function searchWithoutModal(search: string, type: UrlModalType): string | null {
  const params = new URLSearchParams(search)
  if (params.get('modal') !== type) return null
  for (const name of ['modal', ...OWN_PARAMS[type]]) params.delete(name)
  return `?${params}`
}

export interface UrlModal {
  isOpen: boolean
  open(): void
  close(): void
  getParam(name: string): string | null
}

/**
 * An overlay that is open exactly while the page's address says so. `open` and `close` never change,
 * and read the address at the moment they are called.
 */
export function useUrlModal(type: UrlModalType): UrlModal {
  const navigate = useNavigate()
  const { search } = useLocation()
  const params = useMemo(() => new URLSearchParams(search), [search])
  const isOpen = params.get('modal') === type

  const open = useCallback(() => {
    void navigate({ search: searchWithModal(location.search, type) })
  }, [navigate, type])

  const close = useCallback(() => {
    if (leaveClosingToHistory()) return
    const without = searchWithoutModal(location.search, type)
    if (without === null) return
    // With one more entry for each step back, the back button would never leave the page.
    void navigate({ search: without }, { replace: isSteppingBack() })
  }, [navigate, type])

  const getParam = useCallback((name: string) => params.get(name), [params])
  return { isOpen, open, close, getParam }
}

export function useCommentsModal() {
  const modal = useUrlModal('comments')
  const navigate = useNavigate()
  const openComments = useCallback(
    (messageId: string, batchId: string) => {
      void navigate({
        search: searchWithModal(location.search, 'comments', { messageId, batchId }),
      })
    },
    [navigate],
  )
  return {
    ...modal,
    openComments,
    messageId: modal.getParam('messageId'),
    batchId: modal.getParam('batchId'),
  }
}

export type MediaType = 'image' | 'video'

export function useMediaPreviewModal() {
  const modal = useUrlModal('media-preview')
  const navigate = useNavigate()
  const openMedia = useCallback(
    (url: string, type: MediaType, id?: string | null) => {
      if (!safeMediaUrl(url)) return
      const own = { mediaUrl: url, mediaType: type, mediaId: id ?? null }
      void navigate({ search: searchWithModal(location.search, 'media-preview', own) })
    },
    [navigate],
  )
  return {
    ...modal,
    openMedia,
    // Anybody can write a link that holds this address.
    mediaUrl: safeMediaUrl(modal.getParam('mediaUrl')),
    mediaType: modal.getParam('mediaType'),
    mediaId: modal.getParam('mediaId'),
  }
}
