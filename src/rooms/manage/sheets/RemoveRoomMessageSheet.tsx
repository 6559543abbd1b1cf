/*
 * Asks for a reason and then removes one chat message, naming its sender and, if there is one,
 * showing a short preview. The reason's state sits in `OfOneMessage`, above the part that is drawn
 * only while `open`, and goes down to `useReasonForm` as `kept`. `ReasonSheet` then gets the form
 * and a `write` that pairs the removal with a check of whether it took effect.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { queryKeys } from '#core/cache/query-keys.ts'
import { readNow } from '#core/cache/read-again.ts'
import { isolated } from '#lib/direction-overrides.ts'
import type { MessagePage } from '#realtime/messages/message-pages.ts'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { roomManageApi } from '../api.ts'
import { ReasonSheet } from './ReasonSheet.tsx'
import { type ReasonWords, useReasonForm } from './use-reason-form.ts'

/** The history names no message, and whoever advertises has written several. */
async function isGone(roomId: string, messageId: string): Promise<boolean> {
  // A page without the message gives `undefined`, which passes, as does a page where `deletedAt`
  // is set; only a copy whose `deletedAt` is null makes the answer false.
  const pages = await readNow<MessagePage[]>(queryKeys.messages.list(roomId))
  return pages.every(({ byId }) => byId[messageId]?.deletedAt !== null)
}

interface RemoveRoomMessageSheetProps {
  roomId: string
  messageId: string
  senderName: string
  preview?: string | null
  open: boolean
  onClose: () => void
}

/** Takes one message out of a room. The chat learns of it from the service, like everybody's. */
export function RemoveRoomMessageSheet(props: RemoveRoomMessageSheetProps) {
  // The reason outlasts a closing, but is never that of another message.
  return <OfOneMessage key={props.messageId} {...props} />
}

function OfOneMessage(props: RemoveRoomMessageSheetProps) {
  // This state must stay above `OpenSheet`: closing unmounts that one, and a reason held there
  // would go with it.
  const kept = useState<ReasonWords<object> | null>(null)
  return props.open && <OpenSheet {...props} kept={kept} />
}

interface OpenSheetProps extends RemoveRoomMessageSheetProps {
  /**
   * The type is read off the fifth parameter of `useReasonForm`, index 4, so it follows that
   * hook's options.
   */
  kept: NonNullable<Parameters<typeof useReasonForm<object>>[4]['kept']>
}

function OpenSheet({ roomId, messageId, senderName, preview, onClose, kept }: OpenSheetProps) {
  const { t } = useTranslation('rooms')
  const form = useReasonForm(
    roomId,
    `message ${messageId}`,
    'room.message.remove',
    {},
    { kept, about: senderName, onDone: onClose },
  )
  return (
    <ReasonSheet
      form={form}
      onClose={onClose}
      danger
      staysWhileBusy
      texts={{
        title: t('manage.removeMessage.title'),
        description: t('manage.removeMessage.sub', { name: isolated(senderName) }),
        cta: t('manage.removeMessage.cta'),
        toast: t('manage.removeMessage.toast'),
      }}
      write={(reasonId) => ({
        send: () => roomManageApi.removeMessage(roomId, messageId, { reasonId }),
        find: () => isGone(roomId, messageId),
      })}
    >
      {preview && (
        <blockquote className="rounded-field bg-cream-warm px-3.5 py-2.5">
          <WrittenText className="line-clamp-3">{preview}</WrittenText>
        </blockquote>
      )}
    </ReasonSheet>
  )
}
