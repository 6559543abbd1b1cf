/** Fixed by vite.config.ts when the client is built. */
declare const __APP_VERSION__: string
declare const __SUPPORT_EMAIL__: string
declare const __APP_BASE_URL__: string
declare const __MAP_TILE_URL__: string
declare const __CLINIC_SECTION__: boolean
declare const __BUILD_SETTINGS__: Readonly<Record<string, string>>

interface Window {
  /** What `/config.js` assigned. */
  __QUOREL__?: Record<string, unknown>
}
