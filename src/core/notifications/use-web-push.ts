import { create } from 'zustand'
import { isNativeShell } from '../config/platform.ts'
import { onSignOut } from '../session/on-sign-out.ts'
import { currentAccessToken, currentPushPersonaKey } from '../session/page-session.ts'
import { notificationServiceConfigured, notificationsApi } from './notification-service.ts'
import { currentStay, registerWorker, type Stay } from './web-push.ts'

interface WebPushState {
  isSupported: boolean
  isSubscribed: boolean
  isPermissionGranted: boolean
  /** Whether the browser would still ask. To look it up for each page drawn would take milliseconds. */
  isPermissionOpen: boolean
  subscription: PushSubscription | null
  /** For whoever looks for a fault; no screen shows it. */
  error: string | null
}

const isSupported =
  !isNativeShell() &&
  Boolean(globalThis.navigator?.serviceWorker) &&
  'PushManager' in globalThis &&
  'Notification' in globalThis

const hasPermission = (state: NotificationPermission) =>
  isSupported && Notification.permission === state

const unsubscribed = (): WebPushState => ({
  isSupported,
  isSubscribed: false,
  isPermissionGranted: hasPermission('granted'),
  isPermissionOpen: hasPermission('default'),
  subscription: null,
  error: isSupported ? null : 'Web push notifications are not supported in this browser',
})

const useWebPushState = create(unsubscribed)
const set = useWebPushState.setState

onSignOut('stores', () => set(unsubscribed()))

// Another tab may have asked, or the browser's settings may have answered.
globalThis.document?.addEventListener('visibilitychange', () =>
  set({
    isPermissionGranted: hasPermission('granted'),
    isPermissionOpen: hasPermission('default'),
  }),
)

const reasonOf = (failure: unknown) =>
  (failure instanceof Error && failure.message) || 'Unknown error'

async function registerServiceWorker(): Promise<ServiceWorkerRegistration | null> {
  if (!isSupported) return null
  try {
    return (await navigator.serviceWorker.getRegistration('/')) ?? (await registerWorker())
  } catch (failure) {
    set({ error: `Service worker registration failed: ${reasonOf(failure)}` })
    return null
  }
}

async function requestPermission(): Promise<boolean> {
  if (!isSupported) return false
  const { permission } = Notification
  const answer = permission === 'default' ? await Notification.requestPermission() : permission
  const isPermissionGranted = answer === 'granted'
  set({
    isPermissionGranted,
    isPermissionOpen: answer === 'default',
    error: isPermissionGranted ? null : 'Notification permission denied',
  })
  return isPermissionGranted
}

/** A browser subscribes only for a worker that runs; `ready` would wait for ever for one that failed. */
async function installation(registration: ServiceWorkerRegistration): Promise<void> {
  const worker = registration.installing ?? registration.waiting
  while (worker && !registration.active && worker.state !== 'redundant') {
    await new Promise((changed) => worker.addEventListener('statechange', changed, { once: true }))
  }
}

const bytesOf = (base64url: string) =>
  Uint8Array.from(atob(base64url.replaceAll('-', '+').replaceAll('_', '/')), (c) => c.charCodeAt(0))

async function subscribe(registration: ServiceWorkerRegistration, stay: Stay): Promise<boolean> {
  const publicKey = await notificationsApi.getPushConfig()
  if (!publicKey) {
    set({ error: 'Notification service is not available' })
    return false
  }
  try {
    await installation(registration)
    if (stay.isOver) return false
    const { pushManager } = registration
    const subscription =
      (await pushManager.getSubscription()) ??
      (await pushManager.subscribe({
        userVisibleOnly: true,
        applicationServerKey: bytesOf(publicKey),
      }))

    const key = currentPushPersonaKey()
    const token = stay.isOver ? null : currentAccessToken()
    const isSubscribed =
      token !== null && (await notificationsApi.registerWebPush(subscription.toJSON()))
    if (stay.isOver) {
      // The sign-out's own removal may have come too early, here and at the service.
      if (token) await notificationsApi.unregisterWebPush(subscription.endpoint, token)
      await subscription.unsubscribe()
      return false
    }
    if (isSubscribed) stay.registeredPushPersonaKey = key
    const error = isSubscribed ? null : 'Failed to register push subscription'
    set({ isSubscribed, subscription, isPermissionGranted: true, isPermissionOpen: false, error })
    return isSubscribed
  } catch (failure) {
    set({ error: `Push subscribe failed: ${reasonOf(failure)}` })
    return false
  }
}

let lastRun = Promise.resolve(false)

/** Side by side, the run of an earlier persona or person could have the last word. */
function inTurn(run: () => Promise<boolean>): Promise<boolean> {
  lastRun = lastRun.then(run, run)
  return lastRun
}

/** Asks for the permission where that is still open. True once this browser is registered. */
async function enable(): Promise<boolean> {
  if (!notificationServiceConfigured) return false
  const stay = currentStay()
  const registration = await registerServiceWorker()
  if (!registration || !(await requestPermission())) return false
  return inTurn(() => subscribe(registration, stay))
}

/** Registers this browser for whoever is signed in now, and never asks them anything. */
export async function refreshIfGranted(): Promise<boolean> {
  if (!notificationServiceConfigured || !hasPermission('granted')) return false
  const stay = currentStay()
  return inTurn(async () => {
    const key = currentPushPersonaKey()
    if (!key || stay.isOver) return false
    if (key === stay.registeredPushPersonaKey) return true
    const registration = await registerServiceWorker()
    return registration !== null && subscribe(registration, stay)
  })
}

/** This browser's subscription to push messages; there is one for the whole page. */
export function useWebPush() {
  return {
    ...useWebPushState(),
    registerServiceWorker,
    requestPermission,
    enable,
    refreshIfGranted,
  }
}
