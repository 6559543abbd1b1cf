import { useEffect } from 'react'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { denialKeyOf } from '#realtime/operations/chat-errors.ts'
import { type OutboxEntry, outboxEntriesOf } from '#realtime/outbox/outbox-store.ts'
import { useOutboxStore } from '#realtime/outbox/page-outbox-store.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useLatest } from '#ui/use-latest.ts'
import { useRoomText } from '../manage/RoomManageUiParts.tsx'
import { roomDenialKey } from '../rules/denials.ts'
import type { RoomReads } from './use-room.ts'

/** The chat marks a message as not sent; why the room refused it is said here. */
export function useRefusals(roomId: string, readMeAgain: RoomReads['readMeAgain']): void {
  const { t, stamp } = useRoomText()
  const isShown = useIsShown()

  const sayWhy = useLatest(async ({ failureCode, failureText }: OutboxEntry) => {
    // The team may have decided something since the last poll.
    const { data: me } = await readMeAgain()
    if (!isShown.current || me?.banned) return
    const pausedUntil = Date.parse(me?.restriction?.until ?? '')
    const denial = roomDenialKey(failureCode)
    const reason = denial ? t(denial) : failureText
    if (pausedUntil > serviceClock.now()) {
      toast.error(t('modstate.restrictedBar', { when: stamp(pausedUntil) }))
    } else if (me?.readOnly) toast.error(t('modstate.readOnlyTitle'))
    else if (reason) toast.error(reason)
    // Else the message itself says why, if that is known.
    else if (!denialKeyOf(failureCode)) toast.error(t('errors.generic'))
  })

  useEffect(
    () =>
      useOutboxStore.subscribe((now, before) => {
        const earlier = outboxEntriesOf(roomId)(before)
        for (const entry of outboxEntriesOf(roomId)(now)) {
          const { messageId, status, failureKind } = entry
          const hadFailed = earlier.some(
            (one) => one.messageId === messageId && one.status === 'failed',
          )
          const isRefused = status === 'failed' && failureKind === 'rejected'
          if (isRefused && !hadFailed) void sayWhy.current(entry)
        }
      }),
    [roomId, sayWhy],
  )
}
