import { onSignOut } from '#core/session/on-sign-out.ts'

const MOST_ADDRESSES = 500

/** The pictures that can be drawn at once, because the browser has them. */
export const loadedImageUrls = new Set<string>()

export function rememberLoadedImage(address: string): void {
  if (loadedImageUrls.size >= MOST_ADDRESSES) loadedImageUrls.clear()
  loadedImageUrls.add(address)
}

onSignOut('stores', () => loadedImageUrls.clear())
