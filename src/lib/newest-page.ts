/**
 * The page is about to reload itself for a newer build. The service worker, which soon falls back on the page that
 * it has kept, has to know: that one is the old build. A message could come too late, so an empty cache says it.
 */
const WISH = 'quorel-newest-page'

/** Said by the page. Without storage nothing is kept that could come in the way. */
export async function wishForNewestPage(): Promise<void> {
  await globalThis.caches?.open(WISH).catch(() => {})
}

/** Asked by the worker; a wish holds for one load. */
export const takeWishForNewestPage = () => caches.delete(WISH).catch(() => false)
