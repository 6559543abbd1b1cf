import { channel } from '#core/config/profile.ts'

/** The oldest engine that the application runs on. */
const MIN_WEBVIEW_CHROMIUM = 90

export interface GateTexts {
  webviewOld: {
    title: string
    body: string
    update: string
    bodyDirect: string
    updateDirect: string
  }
  stores: Readonly<Record<string, string>>
}

function chromiumMajor(userAgent: string): number | null {
  const version = /(?:Chrome|CriOS)\/(\d+)/.exec(userAgent)
  return version ? Number(version[1]) : null
}

/** An engine that does not name its version gets the benefit of the doubt. */
export function webViewTooOld(userAgent: string): boolean {
  const major = chromiumMajor(userAgent)
  return major !== null && major < MIN_WEBVIEW_CHROMIUM
}

/** An app that came from a store sends people back there; the direct download names none. */
export function webViewGateCopy({ webviewOld, stores }: GateTexts): {
  body: string
  update: string
} {
  const store = stores[channel]
  if (!store) return { body: webviewOld.bodyDirect, update: webviewOld.updateDirect }
  return {
    body: webviewOld.body.replace('{{store}}', store),
    update: webviewOld.update.replace('{{store}}', store),
  }
}
