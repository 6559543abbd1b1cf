import { textOf } from '#lib/readers.ts'
import { systemClock, wait } from '../page/clock.ts'
import { deviceStorage, readStoredRecord } from '../page/storage.ts'
import { onSignOut } from '../session/on-sign-out.ts'
import { useCallStore } from './call-store.ts'

/** Stands on the device while one of its tabs is in a call. */
const CALL_KEY = 'quorel_call_tab'
/** A call can move from tab to tab: the one that it leaves must not take away the other's mark. */
const THIS_TAB = `running ${Math.random()}`
/** What the other tab has to say is short, and goes over the same connection. */
const LEAD_MS = 1000

/** The call that a page was placing when it closed. */
const ABANDONED_KEY = 'quorel_call_abandoned'

/** A call that the service may have placed without its caller's hearing of it. */
export interface UnheardCall {
  conversationId: string
  callerId: string
  /** By this device's clock. */
  placedAt: number
}

onSignOut('storage', () => {
  for (const key of [CALL_KEY, ABANDONED_KEY]) deviceStorage.remove(key)
})

export const noteAbandonedCall = ({ conversationId, callerId, placedAt }: UnheardCall) =>
  deviceStorage.write(ABANDONED_KEY, JSON.stringify({ conversationId, callerId, placedAt }))

export function takeAbandonedCall(): UnheardCall | null {
  const noted = readStoredRecord(deviceStorage, ABANDONED_KEY)
  deviceStorage.remove(ABANDONED_KEY)
  return (
    noted && {
      conversationId: textOf(noted.conversationId),
      callerId: textOf(noted.callerId),
      placedAt: Number(noted.placedAt),
    }
  )
}

export function noteCallOfTab(isOn: boolean): void {
  if (isOn) deviceStorage.write(CALL_KEY, THIS_TAB)
  else if (deviceStorage.read(CALL_KEY) === THIS_TAB) deviceStorage.remove(CALL_KEY)
}

/** For the tab that may be in a call: another one is about to sign out. */
export function onOtherTabLeaving(hangUp: () => void): void {
  globalThis.addEventListener?.('storage', ({ key, newValue }) => {
    if (key === CALL_KEY && newValue === 'leaving') hangUp()
  })
}

/**
 * Lets another tab hang up before a sign-out. Once the service has ended the session, that tab could no
 * longer tell the other side.
 */
export async function endCallOfOtherTab(): Promise<void> {
  if (!deviceStorage.read(CALL_KEY) || useCallStore.getState().activeSession) return
  deviceStorage.write(CALL_KEY, 'leaving')
  await wait(systemClock, LEAD_MS)
}
