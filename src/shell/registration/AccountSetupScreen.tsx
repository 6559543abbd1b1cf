import { type FormEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { useIdentityMe } from '#core/cache/identity.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import {
  readPendingRegistration,
  registrationMinAge,
  setPendingRegistrationProfile,
} from '#core/persona/pending-registration.ts'
import { currentAccessToken, useAuthStore } from '#core/session/page-session.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { BirthDateField } from '#ui/time/BirthDateField.tsx'
import { isBelowMinimumAge } from '#ui/time/calendar.ts'
import { useWrite } from '#ui/use-write.ts'
import { formatPhoneMasked } from '../phone/phone-number.ts'
import { requestFault } from '../sign-in/sign-in-failures.ts'
import { AgeMinimumScreen } from './AgeMinimumScreen.tsx'
import {
  type AccountFields,
  type FieldFaults,
  faultsOf,
  fieldsOfAccount,
  fieldsOfRegistration,
} from './account-fields.ts'
import { CountryField } from './CountryField.tsx'
import { PhotoField } from './PhotoField.tsx'
import { RegistrationLayout } from './RegistrationLayout.tsx'
import { clearDrafts, useDraft } from './registration-draft.ts'
import { type AccountProfile, hasAccount, saveAccount, showAccount } from './save-account.ts'
import './texts.ts'

const FORM_ID = 'account-setup-form'
const INVALID_FIELD = '[aria-invalid="true"]:not(fieldset)'

interface AccountSetupScreenProps {
  /** The number has no account yet: what is entered here opens one later. */
  registration?: boolean
}

/** Who somebody is: the first step of a registration, and of an account without a name. */
export function AccountSetupScreen({ registration = false }: AccountSetupScreenProps) {
  const { t } = useTranslation(['auth', 'common'])
  const navigate = useNavigate()
  const [pending] = useState(() => (registration ? readPendingRegistration() : null))
  const { data: me, isError } = useIdentityMe()
  const userId = useAuthStore((state) => state.userId)
  const known = registration ? fieldsOfRegistration(pending) : fieldsOfAccount(me, isError)
  // What is typed is kept apart from what is known, which may arrive meanwhile.
  const [typed, type] = useDraft<Partial<AccountFields>>(
    pending?.phone ?? userId ?? '',
    'account',
    {},
  )
  const fields = { ...known, ...typed }
  const typedProfile = {
    firstName: fields.firstName.trim(),
    lastName: fields.lastName.trim(),
    country: fields.country ?? '',
    dateOfBirth: fields.dateOfBirth,
  }

  const [faults, setFaults] = useState<FieldFaults>({})
  const [minAge, setMinAge] = useState<number | null>(null)
  const asksBirthDate = registration || featureFlags.skills()
  const phone = pending?.phone ?? me?.phone

  const saving = useWrite<unknown, AccountProfile & { dateOfBirth: string }>('account setup', {
    failed(error) {
      const fault = requestFault(error)
      return typeof fault === 'object' ? fault.message : t('setup2.serverMsg')
    },
    holds: () => typedProfile,
    onSaved({ carries, isWanted }) {
      showAccount(carries)
      if (!isWanted) return
      if (asksBirthDate) {
        const state = { birthDate: carries.dateOfBirth, fromSetup: true }
        void navigate('/account-setup/persona', { state })
      } else {
        clearDrafts()
        void navigate('/', { replace: true })
      }
    },
  })

  const errorOf = (field: keyof FieldFaults) => {
    const fault = faults[field]
    return fault && t(`setup2.${fault}`)
  }

  function change(changes: Partial<AccountFields>) {
    type(changes)
    setFaults((before) => {
      const left = { ...before }
      for (const field of Object.keys(changes)) delete left[field as keyof FieldFaults]
      return left
    })
  }

  function submit(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    const form = event.currentTarget
    const token = currentAccessToken()
    if (!registration && !token) return
    const found = faultsOf(fields, asksBirthDate)
    setFaults(found)
    if (Object.keys(found).length > 0 || !fields.country) {
      // On a small phone the first invalid field may lie far above the button that was pressed.
      requestAnimationFrame(() => form.querySelector<HTMLElement>(INVALID_FIELD)?.focus())
      return
    }

    const minimum = registrationMinAge()
    if (asksBirthDate && isBelowMinimumAge(fields.dateOfBirth, minimum)) {
      setMinAge(minimum)
      return
    }
    if (registration) {
      setPendingRegistrationProfile(typedProfile)
      void navigate('/register/persona', { state: { fromSetup: true } })
      return
    }
    void saving.write({
      carries: typedProfile,
      second: 'nothing',
      send: () => saveAccount(token ?? '', typedProfile),
      find: () => hasAccount(typedProfile),
    })
  }

  if (minAge !== null)
    return <AgeMinimumScreen minAgeYears={minAge} onBack={() => setMinAge(null)} />

  return (
    <RegistrationLayout
      title={t('setup.barTitle')}
      subtitle={
        phone && (
          <>
            {t('setup.verified')}:{' '}
            <bdi dir="ltr" className="inline-block">
              {formatPhoneMasked(phone)}
            </bdi>
          </>
        )
      }
      step={asksBirthDate ? [1, 2] : undefined}
      onBack={registration ? () => void navigate('/login', { replace: true }) : undefined}
      footer={
        <AppButton
          type="submit"
          form={FORM_ID}
          variant="primary"
          size="lg"
          block
          busy={saving.isBusy}
        >
          {saving.isBusy ? t('setup2.ctaLoading') : t('common:actions.continue')}
        </AppButton>
      }
    >
      <p className="text-text-secondary">{t('setup2.sub')}</p>
      <form id={FORM_ID} noValidate onSubmit={submit} className="flex flex-col gap-5">
        {!registration && (
          <fieldset disabled={saving.isStill} className="min-w-0">
            <PhotoField name={`${fields.firstName} ${fields.lastName}`} />
          </fieldset>
        )}
        <TextField
          id="setup-first"
          label={t('setup.firstName')}
          placeholder={t('setup2.firstPh')}
          autoComplete="given-name"
          enterKeyHint="next"
          readOnly={saving.isStill}
          value={fields.firstName}
          onChange={(firstName) => change({ firstName })}
          error={errorOf('firstName')}
        />
        <TextField
          id="setup-last"
          label={t('setup.lastName')}
          placeholder={t('setup2.lastPh')}
          autoComplete="family-name"
          enterKeyHint="next"
          readOnly={saving.isStill}
          value={fields.lastName}
          onChange={(lastName) => change({ lastName })}
          error={errorOf('lastName')}
        />
        <fieldset disabled={saving.isStill} className="flex min-w-0 flex-col gap-5">
          {asksBirthDate && (
            <BirthDateField
              label={t('setup2.birthDate')}
              value={fields}
              onChange={change}
              error={errorOf('dateOfBirth')}
            />
          )}
          <CountryField
            code={fields.country}
            onChange={(country) => change({ country })}
            error={errorOf('country')}
          />
        </fieldset>
        <ProblemNotice isUnsure={saving.isUnsure}>{saving.problem}</ProblemNotice>
        <FieldHint>{t('setup2.editNote')}</FieldHint>
      </form>
    </RegistrationLayout>
  )
}
