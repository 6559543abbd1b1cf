import { useSyncExternalStore } from 'react'
import { isIos, isNativeShell } from '#core/config/platform.ts'
import { deviceStorage } from '#core/page/storage.ts'

/** What Chromium offers in place of its own suggestion; no standard names it. */
interface InstallPromptEvent extends Event {
  prompt(): Promise<unknown>
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>
}

interface InstallState {
  isStandalone: boolean
  /** The browser lets the page ask. */
  canPrompt: boolean
  /** On iOS only the person can install the app. */
  isIos: boolean
  justInstalled: boolean
}

const DISMISSED_KEY = 'quorel_install_banner_dismissed_at'
const DISMISSED_FOR_MS = 30 * 24 * 60 * 60 * 1000

let state: InstallState = {
  isStandalone: false,
  canPrompt: false,
  isIos: false,
  justInstalled: false,
}
let heldPrompt: InstallPromptEvent | null = null
let isTracking = false
const listeners = new Set<() => void>()

const standalone = () => matchMedia('(display-mode: standalone)')

function isStandalone(): boolean {
  const isOnHomeScreen = (navigator as { standalone?: boolean }).standalone === true
  return isNativeShell() || standalone().matches || isOnHomeScreen
}

function update({ justInstalled } = state): void {
  state = {
    isStandalone: isStandalone(),
    canPrompt: heldPrompt !== null,
    isIos: isIos(),
    justInstalled,
  }
  for (const listener of listeners) listener()
}

/** To be called as soon as the page starts: the browser offers its prompt only once. */
export function startInstallTracking(): void {
  if (isTracking) return
  isTracking = true
  window.addEventListener('beforeinstallprompt', (event) => {
    event.preventDefault()
    heldPrompt = event as InstallPromptEvent
    update()
  })
  window.addEventListener('appinstalled', () => {
    heldPrompt = null
    update({ ...state, justInstalled: true })
  })
  standalone().addEventListener('change', () => update())
  update()
}

export async function promptInstall(): Promise<'accepted' | 'dismissed' | 'unavailable'> {
  const prompt = heldPrompt
  if (!prompt) return 'unavailable'
  // The prompt can be used only once, and a second tap may come before the answer.
  heldPrompt = null
  try {
    await prompt.prompt()
    return (await prompt.userChoice).outcome
  } finally {
    update()
  }
}

export const installState = () => state

export function useInstallState(): InstallState {
  return useSyncExternalStore((listener) => {
    listeners.add(listener)
    return () => {
      listeners.delete(listener)
    }
  }, installState)
}

export function canBeInstalled({ isStandalone, justInstalled, canPrompt, isIos }: InstallState) {
  return !isStandalone && !justInstalled && (canPrompt || isIos)
}

export function installDismissedRecently(): boolean {
  const stored = deviceStorage.read(DISMISSED_KEY)
  const at = stored ? Number(stored) : Number.NaN
  return Number.isFinite(at) && Date.now() - at < DISMISSED_FOR_MS
}

export function rememberInstallDismissed(): void {
  deviceStorage.write(DISMISSED_KEY, String(Date.now()))
}
