/**
 * What the Android shell lends to the page that it hosts. The shell puts the bridge on the window
 * before the first script runs; in a browser there is none.
 */
export interface ShellBridge {
  /** The native platform's name; only "android" exists today. */
  platform(): string
  appInfo(): Promise<{ version: string; build: string }>
  /** A GET past the web view's own network stack, so without cross-origin rules. */
  httpGet(request: {
    url: string
    headers: Record<string, string>
    connectTimeoutMs: number
    readTimeoutMs: number
  }): Promise<{ status: number; data: unknown }>
  openBrowser(options: { url: string; presentationStyle: 'popover' }): Promise<void>
}

declare global {
  interface Window {
    quorelShell?: ShellBridge
  }
}

export function shellBridge(): ShellBridge | undefined {
  return typeof window === 'undefined' ? undefined : window.quorelShell
}
