import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { type ChildFormValue, childFormToPerson, NO_CHILD } from '#account/child/child-form.ts'
import { SignedOutTermsSheet } from '#account/legal/SignedOutTermsSheet.tsx'
import { isLicenseRequired } from '#account/licence/licence.ts'
import { useIdentityMe } from '#core/cache/identity.ts'
import { isSameContent } from '#core/page/same-content.ts'
import type { Persona } from '#core/persona/model.ts'
import { readPendingRegistration } from '#core/persona/pending-registration.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useLatest } from '#ui/use-latest.ts'
import { AgeMinimumScreen } from './AgeMinimumScreen.tsx'
import { ChildStep } from './ChildStep.tsx'
import { ChooseStep } from './ChooseStep.tsx'
import { childTypedFor, keepChild } from './kept-child.ts'
import { PracticeStep } from './PracticeStep.tsx'
import {
  joinRequest,
  offeredPersonas,
  type PersonaState,
  type Practice,
  personaStep,
  readPersonaState,
} from './persona-step.ts'
import { useDraft, useForgottenOnLeave } from './registration-draft.ts'
import { useJoin } from './use-join.ts'
import './texts.ts'

interface PersonaForm extends Practice {
  persona: Persona | null
  child: ChildFormValue
}

interface PersonaSetupScreenProps {
  /** The number has no account yet: this opens it. */
  registration?: boolean
}

/** Asks as what somebody joins: the last step of a registration, and the way to a further persona. */
export function PersonaSetupScreen({ registration = false }: PersonaSetupScreenProps) {
  const { t } = useTranslation(['auth', 'common'])
  const navigate = useNavigate()
  const location = useLocation()
  const entry = readPersonaState(location.state)
  const step = personaStep(entry, registration)
  const offered = offeredPersonas(entry.add)
  const [pending] = useState(() => (registration ? readPendingRegistration() : null))
  const { data: me } = useIdentityMe()
  const userId = useAuthStore((store) => store.userId)

  const [form, change] = useDraft<PersonaForm>(pending?.phone ?? userId ?? '', 'persona', {
    persona: (offered.length === 1 && offered[0]) || null,
    profession: null,
    ownWords: '',
    licenseNumber: '',
    child: childTypedFor(pending?.phone) ?? {
      ...NO_CHILD,
      lastName: pending?.profile?.lastName ?? '',
    },
  })
  useForgottenOnLeave('persona')

  const mode = registration ? 'registration' : entry.add ? 'add' : 'account'
  const { isBusy, isUnsure, failure, submit, clearFailure, terms } = useJoin(mode, entry.birthDate)
  useChildKeptAtEnd(pending?.phone, form.child, isBusy)
  const [isLicenseForced, setLicenseForced] = useState(false)
  if (failure?.kind === 'licence' && !isLicenseForced) setLicenseForced(true)
  const isAccountLicensed = registration
    ? pending?.practitionerLicenseRequired === true
    : isLicenseRequired(me)
  const isLicensed = isLicenseForced || isAccountLicensed

  const send = (persona: Persona, child: ChildFormValue | null = null) =>
    void submit({
      request: joinRequest(persona, form, isLicensed),
      child: child && childFormToPerson(child),
    })

  /** The steps are entries of the history, so that every way back leads through them. */
  const openStage = (stage: PersonaState['stage']) => {
    clearFailure()
    void navigate(location.pathname, { state: { ...location.state, stage } })
  }

  const stepBefore = registration ? '/register' : '/account-setup'
  const state = {
    busy: isBusy,
    error: failure && failure.kind !== 'tooYoung' ? t(failure.text) : null,
    isUnsure,
    isExpired: failure?.kind === 'expired',
    onBack() {
      if (isBusy) return
      if (step !== 'choose' || entry.fromSetup || entry.add) void navigate(-1)
      else void navigate(stepBefore, { replace: true })
    },
  }

  if (failure?.kind === 'tooYoung') {
    const { minAgeYears } = failure
    const goBack = () => void navigate(stepBefore, { replace: true })
    return <AgeMinimumScreen minAgeYears={minAgeYears} onBack={goBack} />
  }

  return (
    <>
      {step === 'choose' && (
        <ChooseStep
          state={state}
          isCounted={!entry.add}
          offered={offered}
          chosen={form.persona}
          onChoose={(persona) => {
            clearFailure()
            change({ persona })
          }}
          onContinue={() => {
            if (form.persona === 'practitioner') openStage('practice')
            else if (registration) openStage('child')
            else send('guardian')
          }}
        />
      )}
      {step === 'practice' && (
        <PracticeStep
          state={state}
          value={form}
          onChange={(changes) => {
            clearFailure()
            change(changes)
          }}
          isLicenseRequired={isLicensed}
          onContinue={() => send('practitioner')}
        />
      )}
      {step === 'child' && (
        <ChildStep
          state={state}
          value={form.child}
          onChange={(changes) => change(({ child }) => ({ child: { ...child, ...changes } }))}
          onContinue={() => send('guardian', form.child)}
          onSkip={() => send('guardian')}
        />
      )}
      {terms && (
        <SignedOutTermsSheet
          refused={terms.versions}
          onAccepted={terms.accept}
          onDismiss={() => terms.close()}
          onOff={() => terms.close('setup2.serverMsg')}
          onRefusedAgain={() => terms.close('terms.refusedAgain')}
        />
      )}
    </>
  )
}

/** Keeps a child that is being typed when its registration runs out, or another tab opens the account. */
function useChildKeptAtEnd(phone: string | undefined, child: ChildFormValue, isSent: boolean) {
  const latest = useLatest({ child, isSent })
  useEffect(() => {
    return () => {
      const { child, isSent } = latest.current
      const isTyped = !isSameContent({ ...child, lastName: '' }, NO_CHILD)
      if (phone && isTyped && !isSent && !readPendingRegistration()) keepChild(phone, child)
    }
  }, [phone, latest])
}
