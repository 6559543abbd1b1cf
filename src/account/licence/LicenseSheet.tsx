/*
 * Lets a practitioner choose a profession and type a number, then sends both. What is shown comes
 * from the unsent draft under `OWN` first and from the account second. Each edit goes into that
 * draft, `send` hands the pair to `useWrite`, and a finished write discards the draft and may
 * close the sheet.
 */
import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { practitionerLicenseErrorOf } from '#core/persona/persona-errors.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { LicenseNumberField } from './LicenseNumberField.tsx'
import {
  isLicenseProfession,
  isValidLicenseNumber,
  LICENSE_PROFESSIONS,
  licenseErrorKey,
  type PractitionerVerification,
} from './licence.ts'
import {
  type LicenseOutcome,
  licenseWrite,
  showLicense,
  type TypedLicense,
} from './save-licence.ts'
import { normaliseSpecialty, specialtyLabel } from './specialties.ts'
import { OWN, unsentLicense } from './unsent-licence.ts'

interface LicenseSheetProps {
  /** The profession as the account has it, in one of our words or in the person's own. */
  profession: string | null | undefined
  verification: PractitionerVerification
  onClose: () => void
}

/** Where a practitioner gives or corrects their number. It is open for as long as it is drawn. */
export function LicenseSheet({ profession, verification, onClose }: LicenseSheetProps) {
  const { t } = useTranslation('auth')
  const id = useId()
  const held = normaliseSpecialty(profession)
  const kept = unsentLicense.useForm(OWN)
  // A profession outside the four, such as one in the person's own words, leaves this null:
  // nothing is chosen, no number field is drawn and nothing can be sent.
  const chosen = kept.profession ?? (isLicenseProfession(held) ? held : null)
  // With `??`, a field that was emptied stays empty; `||` would bring the account's number back
  // while somebody is deleting it.
  const number = kept.number ?? verification.licenseNumber ?? ''
  // False at opening, so a field that is there from the start does not scroll the sheet. After a
  // choice it is true, and the new `key` mounts a field that reveals itself.
  const [hasChosen, setHasChosen] = useState(false)
  const sending = useWrite<LicenseOutcome, TypedLicense>('practitioner licence', {
    about: t('license.sheetTitle'),
    failed(failure) {
      const refusal = practitionerLicenseErrorOf(failure)
      return t(refusal ? licenseErrorKey(refusal.code) : 'license.saveFailed')
    },
    holds: () => (chosen ? { profession: chosen, number } : undefined),
    // Only `saved` brings the toast and shows the new licence; other outcomes still discard the
    // draft, and close the sheet if it is wanted.
    onSaved({ result, carries, isWanted }) {
      if (result === 'saved') {
        toast.success(t('license.savedToast'))
        showLicense(carries)
      }
      unsentLicense.discard(OWN, carries)
      if (isWanted) onClose()
    },
  })

  // Sending the same pair again would change nothing while it is pending. With `20417` under
  // review, typing `20418` or choosing another profession makes sending possible again.
  const isUnderReview =
    verification.status === 'pending' && chosen === held && number === verification.licenseNumber
  const canSend = chosen !== null && isValidLicenseNumber(number) && !isUnderReview

  // Takes just the part that was edited, so choosing another profession keeps the number. A failed
  // write is dropped, since its problem was about the earlier input.
  function change(typed: Partial<TypedLicense>) {
    unsentLicense.change(OWN, typed)
    if (sending.hasFailed) sending.discard()
  }

  function send() {
    if (!canSend) return
    const typed = { profession: chosen, number }
    // The draft may hold only one half, with the other taken from the account; this stores the
    // whole pair as it is sent.
    unsentLicense.change(OWN, typed)
    void sending.write(licenseWrite(typed))
  }

  return (
    <DetailSheet
      title={t('license.sheetTitle')}
      status={<span id={`${id}-intro`}>{t('license.sheetIntro')}</span>}
      busy={sending.isStill}
      onClose={onClose}
      footer={
        <div className="flex flex-col gap-3">
          <ProblemNotice isUnsure={sending.isUnsure}>{sending.problem}</ProblemNotice>
          <AppButton
            type="submit"
            form={id}
            variant="primary"
            size="lg"
            block
            busy={sending.isBusy}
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
          send()
        }}
        className="flex flex-col gap-4"
      >
        <ChoiceList
          labelledBy={`${id}-intro`}
          choices={LICENSE_PROFESSIONS.map((value) => ({ value, title: specialtyLabel(t, value) }))}
          chosen={chosen}
          disabled={sending.isStill}
          onChoose={(value) => {
            change({ profession: value })
            setHasChosen(true)
          }}
        />
        {chosen && (
          <LicenseNumberField
            key={chosen}
            profession={chosen}
            value={number}
            disabled={sending.isStill}
            reveal={hasChosen}
            onChange={(typed) => change({ number: typed })}
          />
        )}
      </form>
    </DetailSheet>
  )
}
