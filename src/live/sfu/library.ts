import type { types } from 'mediasoup-client'

const fetchLibrary = () => import('mediasoup-client')

/** Fetches the library ahead, as when a call rings. If that fails, the join asks again and says so. */
export function preloadSfuLibrary(): void {
  fetchLibrary().catch(() => {})
}

export async function createDevice(): Promise<types.Device> {
  const { Device, detectDevice } = await fetchLibrary()
  // The library does not know every browser that is built on Chromium by its name.
  const isUnknownChromium = !detectDevice() && navigator.userAgent.includes('Chrome/')
  return new Device(isUnknownChromium ? { handlerName: 'Chrome74' } : {})
}
