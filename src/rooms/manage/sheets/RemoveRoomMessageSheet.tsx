import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { roomManageApi } from '../api.ts'
import { ReasonSheet } from './ReasonSheet.tsx'
import { type ReasonWords, useReasonForm } from './use-reason-form.ts'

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
  const kept = useState<ReasonWords<object> | null>(null)
  return props.open && <OpenSheet {...props} kept={kept} />
}

interface OpenSheetProps extends RemoveRoomMessageSheetProps {
  kept: NonNullable<Parameters<typeof useReasonForm<object>>[4]['kept']>
}

function OpenSheet({ roomId, messageId, senderName, preview, onClose, kept }: OpenSheetProps) {
  const { t } = useTranslation('rooms')
  const form = useReasonForm(
    roomId,
    `message ${messageId}`,
    { action: 'room.message.remove' },
    {},
    { kept, onDone: onClose },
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
      send={(reasonId) => roomManageApi.removeMessage(roomId, messageId, { reasonId })}
    >
      {preview && (
        <blockquote className="rounded-field bg-cream-warm px-3.5 py-2.5">
          <p dir="auto" className="line-clamp-3 whitespace-pre-wrap [overflow-wrap:anywhere]">
            {preview}
          </p>
        </blockquote>
      )}
    </ReasonSheet>
  )
}
