// What of web push belongs in the first load: the worker's registration, and the end of a session, which may have
// come while the app was closed.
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
    const { endpoint } = subscription
    // Side by side: the service may take long to answer, and would go on sending.
    await Promise.all([
      subscription.unsubscribe(),
      endpoint && notificationsApi.unregisterWebPush(endpoint),
    ])
  } catch {
    // Without a subscription that can be read there is nothing to cancel.
  }
}

onSignOut('device', unsubscribeWebPush)

// Notifications quote messages and name children, and a tap would lead the next person to their pages.
onSignOut('storage', async () => {
  const registration = await navigator.serviceWorker?.getRegistration('/')
  for (const shown of (await registration?.getNotifications?.()) ?? []) shown.close()
})

// The only step that runs here when it was another tab that signed out.
onSignOut('stores', () => {
  stay.isOver = true
  stay = newStay()
})
