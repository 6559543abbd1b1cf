import { useEffect, useState, useSyncExternalStore } from 'react'
import { useTranslation } from 'react-i18next'
import { Navigate, useLocation, useNavigate } from 'react-router'
import { useStore } from 'zustand'
import { LegalLink } from '#account/legal/LegalLink.tsx'
import { showDevOtp } from '#core/config/runtime-config.ts'
import { reloadForMissingPart } from '#core/page/build-freshness.ts'
import { answerWithin, systemClock } from '#core/page/clock.ts'
import { readPendingRegistration } from '#core/persona/pending-registration.ts'
import { useAuth } from '#core/persona/use-auth.ts'
import { createPart } from '#ui/screen/part.ts'
import { validatePhone } from '../phone/validate-phone.ts'
import { keepReturningAccount } from './after-sign-in.ts'
import { ConsentStep } from './ConsentStep.tsx'
import { markWelcomeSeen, type SignInStage, stageOf, welcomeSeen } from './first-run.ts'
import { keptNumber } from './kept-number.ts'
import { PhoneStep } from './PhoneStep.tsx'
import { SignInFrame } from './SignInFrame.tsx'
import { createSignInFlow } from './sign-in-flow.ts'
import { useConsent } from './use-consent.ts'
import { WelcomeStep } from './WelcomeStep.tsx'

/** Fetched while a number is typed, as all that follows. */
const codeStep = createPart(() => import('./CodeStep.tsx').then((m) => m.CodeStep))
/** Then the button can be pressed again. A file that hangs does not say so by itself. */
const PATIENCE_MS = 15_000

/** The only way in: a phone number and the code that is sent to it. */
export function LoginScreen({ onNumberBegun }: { onNumberBegun: () => void }) {
  const { t } = useTranslation('common')
  const { isLoading } = useAuth()
  const flow = useSignInFlow(onNumberBegun)
  const CodeStep = useSyncExternalStore(codeStep.subscribe, codeStep.peek)
  const step = useStore(flow.store, (state) => state.step)
  const [pending] = useState(() => readPendingRegistration())
  const [stage, setStage] = useStage(pending !== null)
  const { legal, isGiven, accept } = useConsent()

  const { registering } = useLocation().state ?? {}
  if (registering && pending && isGiven) {
    return <Navigate to={registering} replace state={registering.state} />
  }

  const lacksConsent = step === 'phone' && legal.status !== 'loading' && !isGiven

  function content() {
    if (stage === 'welcome') {
      const start = () => {
        markWelcomeSeen()
        setStage('consent')
      }
      return <WelcomeStep onStart={start} />
    }
    if (stage === 'consent' || lacksConsent) {
      const acceptAndGoOn = () => {
        accept()
        setStage('signIn')
      }
      return <ConsentStep legal={legal} onAccept={acceptAndGoOn} />
    }
    if (step === 'code' && CodeStep) return <CodeStep flow={flow} />
    return (
      <PhoneStep flow={flow} disabled={!isGiven} pendingPhone={pending?.phone}>
        {legal.status === 'off' && <LegalLine />}
      </PhoneStep>
    )
  }

  return (
    <SignInFrame>
      {isLoading && <span className="sr-only">{t('states.loading')}</span>}
      {content()}
    </SignInFrame>
  )
}

function useSignInFlow(onNumberBegun: () => void) {
  const { requestOtp, verifyOtp } = useAuth()
  const navigate = useNavigate()
  const [flow] = useState(() =>
    createSignInFlow(keptNumber(), {
      clock: systemClock,
      async requestOtp(phone) {
        // Nobody should be sent a code and have no field for it. The typed number outlives a reload.
        await answerWithin(systemClock, PATIENCE_MS, codeStep.load()).catch((failure: unknown) => {
          void reloadForMissingPart(() => !codeStep.peek())
          throw failure
        })
        if (!codeStep.peek()) throw new Error('The field for the code has not come')
        return requestOtp(phone)
      },
      verifyOtp,
      validatePhone,
      showDevOtp,
      onVerified({ personaRequired, registered }) {
        if (personaRequired) {
          void navigate('/register')
          return
        }
        void keepReturningAccount()
        // The guard of this page leads everybody else on.
        if (registered) void navigate('/account-setup', { replace: true })
      },
    }),
  )
  useEffect(
    () =>
      flow.store.subscribe(() => {
        void codeStep.load().catch(() => {})
        onNumberBegun()
      }),
    [flow, onNumberBegun],
  )
  return flow
}

/** The stage, kept in the history entry, so that a reload and the way back find it again. */
function useStage(isRegistering: boolean) {
  const { state } = useLocation()
  const navigate = useNavigate()
  const stage = stageOf(state?.firstRun, isRegistering, welcomeSeen())
  const setStage = (firstRun: SignInStage) =>
    void navigate('.', { replace: true, state: { ...state, firstRun } })
  return [stage, setStage] as const
}

/** Where no versions are published, signing in is the consent. */
function LegalLine() {
  const { t } = useTranslation('auth')
  return (
    <p className="mt-4 text-center text-small text-text-muted [text-wrap:balance]">
      {t('login2.legalA')}
      <LegalLink doc="terms" viewer="signedOut">
        {t('login2.terms')}
      </LegalLink>
      {t('login2.legalB')}
      <LegalLink doc="privacy" viewer="signedOut">
        {t('login2.privacy')}
      </LegalLink>
      {t('login2.legalC')}
    </p>
  )
}
