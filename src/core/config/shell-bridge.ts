/** Answered once the shell has the listener; `remove` takes it back. */
export type ShellListening = Promise<{ remove(): unknown }>

interface ShellEvents<Events> {
  addListener<Name extends keyof Events>(
    event: Name,
    listener: (detail: Events[Name]) => void,
  ): ShellListening
}

interface AppEvents {
  /** The app went to the background. */
  pause: undefined
  resume: undefined
  /** The shell itself does nothing on a press. */
  backButton: undefined
  /** A link opened the app. One that started it is kept until somebody listens. */
  appUrlOpen: { url: string }
}

/** What the sender put into a notification; the shell hands it on unread. */
export interface ShellNotification {
  /** An object, or a JSON text of one. */
  data?: unknown
  url?: unknown
}

export interface ShellDevice {
  deviceId?: string
  /** "fcm" or "pushe"; anything else counts as "pushe". */
  provider?: string
}

interface QuorelPush
  extends ShellEvents<{
    /** The provider has issued this device's id, or replaced it. */
    registered: ShellDevice
    notificationTapped: ShellNotification
  }> {
  /** `registered` is false until the provider has issued the id. */
  getDeviceId(): Promise<ShellDevice & { registered: boolean }>
  /** The notification whose tap started the app. */
  getLaunchNotification(): Promise<{ notification?: ShellNotification | null }>
  requestNotificationPermission(): Promise<unknown>
}

interface CallSession {
  /** Asks for the microphone, and with `video` for the camera; completes when the person answers. */
  requestMediaPermissions(options: { video: boolean }): Promise<unknown>
  /** Shows the notice that keeps a call alive in the background, in place of one that stands. */
  start(notice: { title: string; body: string; video: boolean }): Promise<void>
  /** Takes the notice away; also called when none stands. */
  stop(): Promise<void>
  setSpeaker(options: { on: boolean }): Promise<void>
}

export interface LiveUpdate {
  /**
   * `version` is empty while the shell runs the client that it was built with. `shellCode` is the
   * app's version code, 0 or less when unknown.
   */
  current(): Promise<{ version: string; shellCode: number }>
  /** Stores the archive under `version`. Must fail, and keep nothing, unless its digest is `sha256`. */
  download(archive: { url: string; sha256: string; version: string }): Promise<void>
  /** Runs a stored version: at once, which loads the page anew, or from the next start. */
  apply(options: { version: string; now: boolean }): Promise<void>
  /** Says that the client which the shell has loaded is running. */
  notifyReady(): Promise<void>
}

/**
 * What the Android shell lends to the page that it hosts. The shell puts the bridge on the window
 * before the first script runs; in a browser there is none.
 */
export interface ShellBridge extends ShellEvents<AppEvents> {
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
  /** Sends the app to the background; it keeps running. */
  minimizeApp(): Promise<void>
  /** "light" is dark content on a light bar. */
  setStatusBarStyle(options: { style: 'light' }): Promise<void>
  setStatusBarColor(options: { color: string }): Promise<void>
  /** The system's share sheet. Dismissed, it fails with "cancel" in its message. */
  share(content: { title: string; text: string; url: string; dialogTitle: string }): Promise<void>
  QuorelPush: QuorelPush
  CallSession: CallSession
  LiveUpdate: LiveUpdate
}

declare global {
  interface Window {
    quorelShell?: ShellBridge
  }
}

export function shellBridge(): ShellBridge | undefined {
  return typeof window === 'undefined' ? undefined : window.quorelShell
}
