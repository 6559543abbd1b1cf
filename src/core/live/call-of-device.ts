import { textOf } from '#lib/readers.ts'
import { deviceStorage, readStoredRecord } from '../page/storage.ts'

/** The call that a page was placing when it closed. A sign-out removes it. */
const ABANDONED_KEY = 'quorel_call_abandoned'

/** A call that the service may have placed without its caller's hearing of it. */
export interface UnheardCall {
  conversationId: string
  callerId: string
  /** By this device's clock. */
  placedAt: number
}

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
