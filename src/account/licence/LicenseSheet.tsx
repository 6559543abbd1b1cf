import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { keepForms } from '#core/page/kept-forms.ts'
import { PractitionerLicenseError } from '#core/persona/persona-errors.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { LicenseNumberField } from './LicenseNumberField.tsx'
import {
  isLicenseProfession,
  isValidLicenseNumber,
  LICENSE_PROFESSIONS,
  type LicenseProfession,
  licenseErrorKey,
  type PractitionerVerification,
} from './licence.ts'
import { saveLicense } from './save-licence.ts'
import { normaliseSpecialty, specialtyLabel } from './specialties.ts'

/** One, of whoever is signed in. */
const unsent = keepForms<{ profession?: LicenseProfession; number?: string }>(
  {},
  ({ number }) => number ?? '',
)
const OWN = 'own'

export const forgetTypedLicense = () => unsent.discard(OWN)

interface LicenseSheetProps {
  /** As the account has it. */
  profession: string | null | undefined
  verification: PractitionerVerification
  onClose: () => void
}

/** Where a practitioner gives or corrects their number. It is open for as long as it is drawn. */
export function LicenseSheet({ profession, verification, onClose }: LicenseSheetProps) {
  const { t } = useTranslation('auth')
  const id = useId()
  const held = normaliseSpecialty(profession)
  const kept = unsent.useForm(OWN)
  const chosen = kept.profession ?? (isLicenseProfession(held) ? held : null)
  const number = kept.number ?? verification.licenseNumber ?? ''
  const [hasChosen, setHasChosen] = useState(false)
  const { busy: isSending, alone } = useOneAtATime()
  const [error, setError] = useState<string | null>(null)

  const isUnderReview =
    verification.status === 'pending' && chosen === held && number === verification.licenseNumber
  const canSend = chosen !== null && isValidLicenseNumber(number) && !isUnderReview

  async function send() {
    if (!canSend) return
    setError(null)
    try {
      if ((await saveLicense(chosen, number)) === 'saved') toast.success(t('license.savedToast'))
      unsent.discard(OWN, kept)
      onClose()
    } catch (failure) {
      const isRefused = failure instanceof PractitionerLicenseError
      setError(t(isRefused ? licenseErrorKey(failure.code) : 'license.saveFailed'))
    }
  }

  return (
    <DetailSheet
      title={t('license.sheetTitle')}
      status={<span id={`${id}-intro`}>{t('license.sheetIntro')}</span>}
      busy={isSending}
      onClose={onClose}
      footer={
        <div className="flex flex-col gap-3">
          {error && (
            <Notice tone="error" role="alert">
              {error}
            </Notice>
          )}
          <AppButton
            type="submit"
            form={id}
            variant="primary"
            size="lg"
            block
            busy={isSending}
            disabled={!canSend}
          >
            {t('license.save')}
          </AppButton>
        </div>
      }
    >
      <form
        id={id}
        noValidate
        onSubmit={(event) => {
          event.preventDefault()
          void alone(send)
        }}
        className="flex flex-col gap-4"
      >
        <ChoiceList
          labelledBy={`${id}-intro`}
          choices={LICENSE_PROFESSIONS.map((value) => ({ value, title: specialtyLabel(t, value) }))}
          chosen={chosen}
          disabled={isSending}
          onChoose={(value) => {
            unsent.change(OWN, { profession: value })
            setHasChosen(true)
            setError(null)
          }}
        />
        {chosen && (
          <LicenseNumberField
            key={chosen}
            profession={chosen}
            value={number}
            disabled={isSending}
            reveal={hasChosen}
            onChange={(typed) => {
              unsent.change(OWN, { number: typed })
              setError(null)
            }}
          />
        )}
      </form>
    </DetailSheet>
  )
}
