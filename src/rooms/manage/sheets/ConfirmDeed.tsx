import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { type Deed, seenInHistory } from '../deeds.ts'
import { useStaffWrite } from '../use-staff-write.ts'

interface ConfirmDeedProps {
  roomId: string
  /** What the deed changes, as one record. */
  record: string
  deed: Deed
  send: () => Promise<unknown>
  texts: { title: string; body: string; cta: string; toast: string }
  tone?: 'danger' | 'brand'
  onClose: () => void
  onDone?: () => void
  children?: (busy: boolean) => ReactNode
}

/** Asks the staff before they do something to a member. It is open for as long as it is drawn. */
export function ConfirmDeed(props: ConfirmDeedProps) {
  const { roomId, record, deed, send, texts, tone, onClose, onDone = onClose, children } = props
  const { t } = useTranslation('rooms')
  const { isRunning, isUnsure, problemOf, write } = useStaffWrite(roomId, record, {
    hasPlace: true,
    onDone,
  })
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone={tone}
      title={texts.title}
      description={texts.body}
      confirmLabel={texts.cta}
      cancelLabel={t('manage.cancel')}
      busy={isRunning}
      error={problemOf(deed)}
      isUnsure={isUnsure}
      onConfirm={() => void write({ ...seenInHistory(roomId, deed), done: texts.toast, send })}
    >
      {children?.(isRunning)}
    </ConfirmSheet>
  )
}
