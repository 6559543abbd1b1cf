import { onSignOut } from '../session/on-sign-out.ts'
import { notificationsApi } from './notification-service.ts'

/** The account and persona that this browser's subscription was last registered for. */
let registeredPushPersonaKey: string | null = null

export function registeredPushFor(): string | null {
  return registeredPushPersonaKey
}

export function rememberRegisteredPush(personaKey: string): void {
  registeredPushPersonaKey = personaKey
}

/** This browser must not go on showing the messages of somebody who has left. Never fails. */
async function unsubscribeWebPush(): Promise<void> {
  registeredPushPersonaKey = null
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
