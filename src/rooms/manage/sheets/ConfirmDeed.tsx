import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { type StaffWrite, useStaffWrite } from '../use-staff-write.ts'

interface ConfirmDeedProps<Known> {
  roomId: string
  /** What the deed changes, as one record. */
  record: string
  /** The name of whoever it is done to. */
  about: string
  deed: StaffWrite<Known>
  texts: { title: string; body: string; cta: string }
  tone?: 'danger' | 'brand'
  onClose: () => void
  onDone?: () => void
  children?: (busy: boolean) => ReactNode
}

/** Asks the staff before they do something to a member. It is open for as long as it is drawn. */
export function ConfirmDeed<Known>(props: ConfirmDeedProps<Known>) {
  const { roomId, record, about, deed, texts, tone, onClose, onDone = onClose, children } = props
  const { t } = useTranslation('rooms')
  const { isStill, isUnsure, problemOf, write } = useStaffWrite(roomId, record, {
    hasPlace: true,
    about: isolated(about),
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
      busy={isStill}
      error={problemOf(deed.carries)}
      isUnsure={isUnsure}
      onConfirm={() => void write(deed)}
    >
      {children?.(isStill)}
    </ConfirmSheet>
  )
}
