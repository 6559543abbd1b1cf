// What of web push belongs in the first load: the worker's registration, and the end at a sign-out.
import { onSignOut } from '../session/on-sign-out.ts'
import { notificationsApi } from './notification-service.ts'

export const registerWorker = () => navigator.serviceWorker.register('/sw.js', { scope: '/' })

/** One person's time on this page. Work that outlasts it finds it over. */
export interface Stay {
  /** The account and persona that this browser's subscription was last registered for. */
  registeredPushPersonaKey: string | null
  isOver: boolean
}

const newStay = (): Stay => ({ registeredPushPersonaKey: null, isOver: false })

let stay = newStay()

export const currentStay = () => stay

/** This browser must not go on showing the messages of somebody who has left. Never fails. */
async function unsubscribeWebPush(): Promise<void> {
  stay.isOver = true
  try {
    const registration = await navigator.serviceWorker?.getRegistration('/')
    const subscription = await registration?.pushManager.getSubscription()
    if (!subscription) return
    if (subscription.endpoint) await notificationsApi.unregisterWebPush(subscription.endpoint)
    await subscription.unsubscribe()
  } catch {
    // Without a subscription that can be read there is nothing to cancel.
  }
}

onSignOut('device', unsubscribeWebPush)

// The only step that runs here when it was another tab that signed out.
onSignOut('stores', () => {
  stay.isOver = true
  stay = newStay()
})
