import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { oneOf } from '#lib/readers.ts'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { SheetDescription } from '#ui/overlays/Sheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { centreRequests } from '../drafts.ts'
import { hasMessage, requesting } from './changes.ts'
import { FamilyConnectionError, FamilyRequestCapError } from './errors.ts'
import { type ClinicListing, type ClinicRequest, centreRequestLimits } from './records.ts'

const REFUSALS = ['CLINIC_INACTIVE', 'CLINIC_NOT_LISTED', 'PHONE_NOT_VERIFIED'] as const

interface ClinicRequestSheetProps {
  clinic: ClinicListing
  onClose(): void
  onSent(): void
}

export function ClinicRequestSheet({ clinic, onClose, onSent }: ClinicRequestSheetProps) {
  const { t, i18n } = useTranslation('connections')
  const { message } = centreRequests.useForm(clinic.id)
  const named = { clinic: isolated(clinic.name) }
  const request = useWrite<ClinicRequest | null, string>(`request to ${clinic.id}`, {
    failed: explain,
    holds: () => centreRequests.formOf(clinic.id).message,
    onSaved({ result, carries }) {
      if (result && !hasMessage(result, carries)) {
        return void toast.warning(t('find.askedBefore'), { duration: 12_000 })
      }
      centreRequests.discard(clinic.id, { message: carries })
      onSent()
      toast.success(t('find.sent', named))
    },
  })

  function explain(failure: unknown) {
    if (failure instanceof FamilyRequestCapError) {
      if (!failure.retryAfterSeconds) return t('find.cap')
      const hours = Math.max(1, Math.ceil(failure.retryAfterSeconds / 3600))
      return t('find.capRetry', { count: hours, hours: localizeDigits(hours, i18n.language) })
    }
    const code = failure instanceof FamilyConnectionError ? oneOf(REFUSALS, failure.code) : null
    return t(`find.refused.${code ?? 'generic'}`)
  }

  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone="brand"
      title={t('find.requestTitle', named)}
      confirmLabel={t('find.send')}
      cancelLabel={t('find.cancel')}
      busy={request.isStill}
      error={request.problem}
      isUnsure={request.isUnsure}
      onConfirm={() => void request.write(requesting(clinic.id, message))}
    >
      <WritingField
        label={t('find.messageLabel')}
        placeholder={t('find.messagePlaceholder')}
        rows={3}
        maxLength={centreRequestLimits.requestMessage}
        readOnly={request.isStill}
        value={message}
        onChange={(text) => centreRequests.change(clinic.id, { message: text })}
      />
      <Notice>
        <SheetDescription className="text-info-text">{t('find.disclosure')}</SheetDescription>
      </Notice>
    </ConfirmSheet>
  )
}
