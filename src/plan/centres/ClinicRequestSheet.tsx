import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { keepForms } from '#core/page/kept-forms.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { oneOf } from '#lib/readers.ts'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { SheetDescription } from '#ui/overlays/Sheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { NoteField } from '../Writing.tsx'
import { requesting } from './changes.ts'
import { FamilyConnectionError, FamilyRequestCapError } from './errors.ts'
import { type ClinicListing, centreRequestLimits } from './records.ts'
import { useCentreChange } from './use-centre-change.ts'

const REFUSALS = ['CLINIC_INACTIVE', 'CLINIC_NOT_LISTED', 'PHONE_NOT_VERIFIED'] as const

/** By centre. */
export const requests = keepForms({ message: '' }, ({ message }) => message)

interface ClinicRequestSheetProps {
  clinic: ClinicListing
  onClose(): void
  onSent(): void
}

export function ClinicRequestSheet({ clinic, onClose, onSent }: ClinicRequestSheetProps) {
  const { t, i18n } = useTranslation('connections', { keyPrefix: 'find' })
  const request = requests.useForm(clinic.id)
  const { message } = request
  const [failure, setFailure] = useState<unknown>(null)
  const named = { clinic: isolated(clinic.name) }
  const { isBusy, run } = useCentreChange(() => {
    requests.discard(clinic.id, request)
    onSent()
    // One toast, also for whoever has left, come back and sent it again meanwhile.
    toast.success(t('sent', named), { id: `asked-${clinic.id}` })
  }, setFailure)

  function explain() {
    if (failure instanceof FamilyRequestCapError) {
      if (!failure.retryAfterSeconds) return t('cap')
      const hours = Math.max(1, Math.ceil(failure.retryAfterSeconds / 3600))
      return t('capRetry', { hours: localizeDigits(hours, i18n.language) })
    }
    const code = failure instanceof FamilyConnectionError ? oneOf(REFUSALS, failure.code) : null
    return t(`refused.${code ?? 'generic'}`)
  }

  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone="brand"
      title={t('requestTitle', named)}
      confirmLabel={t('send')}
      cancelLabel={t('cancel')}
      busy={isBusy}
      error={failure !== null && explain()}
      onConfirm={() => void run(requesting(clinic.id, message))}
    >
      <NoteField
        label={t('messageLabel')}
        placeholder={t('messagePlaceholder')}
        rows={3}
        maxLength={centreRequestLimits.requestMessage}
        readOnly={isBusy}
        value={message}
        onChange={(text) => requests.change(clinic.id, { message: text })}
      />
      <Notice>
        <SheetDescription className="text-info-text">{t('disclosure')}</SheetDescription>
      </Notice>
    </ConfirmSheet>
  )
}
