import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { PERSONA_HOMES } from '#core/persona/model.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { Eyebrow, MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useWrite } from '#ui/use-write.ts'
import { practitionerCareApi } from '../api/clients.ts'
import { careErrorText, careFailureText, toCareError } from '../api/errors.ts'
import { allowsTheSame, type CareConnection, type CareInviteOffer } from '../api/records.ts'
import { markClientsStale } from '../clients/stale.ts'
import { readCodeFromHash } from '../code.ts'
import { NotVerifiedNotice } from '../licence/NotVerifiedNotice.tsx'
import { useAccessSummary } from '../shared/access-summary.ts'
import { CareCodeEntry } from '../shared/CareCodeEntry.tsx'
import { CareStep } from '../shared/CareStep.tsx'
import { connecting, explainUsed } from '../shared/care-writes.ts'
import { useCareCall } from '../shared/use-care-call.ts'
import { useLicenceGate } from './use-licence-gate.ts'
import '#care/practitioner-texts.ts'

type Step =
  | { kind: 'enter' }
  | { kind: 'preview'; code: string; offer: CareInviteOffer }
  | { kind: 'done'; childName: string }

/** What was accepted. The answer may not say whom it is about. */
type Accepted = Pick<CareInviteOffer, 'childDisplayName'> & { code: string }

/** A practitioner enters a family's code, sees what it offers, and accepts. */
export function RedeemPage() {
  return (
    <main className="mx-auto w-full max-w-[40rem] px-gutter pb-10 pt-2">
      <RedeemSteps />
    </main>
  )
}

function RedeemSteps() {
  const { t } = useTranslation('care')
  const navigate = useNavigate()
  const gate = useLicenceGate()
  const [linkedCode] = useState(readCodeFromHash(useLocation().hash) ?? '')
  const [step, setStep] = useState<Step>({ kind: 'enter' })
  const { isBusy, error, clearError, run } = useCareCall()
  const title = t('redeem.title')
  const code = step.kind === 'preview' ? step.code : undefined
  const isHere = useIsShown()
  const connection = useWrite<CareConnection, Accepted>(`care code ${code}`, {
    failed: (failure) => careFailureText(t, failure),
    onSaved({ carries }) {
      const childName = carries.childDisplayName
      // Whoever went back and looked at the same code again waits for it as well.
      if (isHere.current && carries.code === code) setStep({ kind: 'done', childName })
      else toast.success(t('redeem.done', { child: isolated(childName) }))
    },
  })
  const isRefused =
    error === 'PRACTITIONER_NOT_VERIFIED' ||
    (connection.hasFailed && toCareError(connection.failure).code === 'PRACTITIONER_NOT_VERIFIED')
  const goHome = () => void navigate(PERSONA_HOMES.practitioner)

  function backToEntry() {
    setStep({ kind: 'enter' })
    clearError()
  }

  const lookAt = (code: string) =>
    run(
      () => practitionerCareApi.preview(code).catch(explainUsed(code)),
      (offer) => setStep({ kind: 'preview', code, offer }),
    )

  if (gate !== 'open' || isRefused) {
    return (
      <CareStep key="locked" title={title} onBack={goHome}>
        {gate === 'unknown' ? (
          <Skeleton aria-label={t('loading')} />
        ) : (
          <NotVerifiedNotice onRetry={backToEntry} />
        )}
      </CareStep>
    )
  }

  if (step.kind === 'enter') {
    return (
      <CareStep key={step.kind} title={title} intro={t('redeem.intro')} onBack={goHome}>
        <Card className="py-4">
          <CareCodeEntry
            label={t('redeem.fieldLabel')}
            submitLabel={t('redeem.check')}
            initialCode={linkedCode}
            busy={isBusy}
            error={error && careErrorText(t, error)}
            onSubmit={(code) => void lookAt(code)}
          />
        </Card>
      </CareStep>
    )
  }

  if (step.kind === 'done') {
    return (
      <CareStep key={step.kind} title={title} onBack={goHome}>
        <Notice tone="sage" role="status">
          {t('redeem.done', { child: isolated(step.childName) })}
        </Notice>
        <AppButton variant="brand" size="lg" onClick={goHome}>
          {t('redeem.toHome')}
        </AppButton>
      </CareStep>
    )
  }

  const { offer } = step
  const accept = () =>
    connection.write(
      connecting({
        code: step.code,
        carries: { code: step.code, childDisplayName: offer.childDisplayName },
        send: () => practitionerCareApi.redeem(step.code),
        read: practitionerCareApi.activeConnections,
        isOfThisCode: ({ childDisplayName, access }) =>
          childDisplayName === offer.childDisplayName && allowsTheSame(access, offer.access),
        refresh: markClientsStale,
      }),
    )
  return (
    <CareStep key={step.kind} title={title} onBack={backToEntry}>
      <OfferCard offer={offer} />
      <ProblemNotice tone="warning">{connection.problem}</ProblemNotice>
      <div className="grid gap-2">
        <AppButton
          variant="primary"
          size="lg"
          busy={connection.isBusy}
          onClick={() => void accept()}
        >
          {t('redeem.accept')}
        </AppButton>
        <AppButton size="lg" disabled={connection.isStill} onClick={goHome}>
          {t('redeem.notNow')}
        </AppButton>
      </div>
    </CareStep>
  )
}

function OfferCard({ offer: { childDisplayName, access, expiresAt } }: { offer: CareInviteOffer }) {
  const { t, i18n } = useTranslation('care')
  const { level, branches } = useAccessSummary(access, 'you')
  return (
    <Card className="grid gap-2">
      <div>
        <Eyebrow>{t('redeem.offerOverline')}</Eyebrow>
        <SectionTitle>{t('redeem.offerTitle', { child: isolated(childDisplayName) })}</SectionTitle>
      </div>
      <p>{level}</p>
      <p>{branches}</p>
      {access.label && <p>{t('redeem.offerLabel', { label: isolated(access.label) })}</p>}
      <MutedText>
        {t('code.expiresShort', {
          date: formatDayMonth(expiresAt, i18n.language),
          time: formatTime(expiresAt, i18n.language),
        })}
      </MutedText>
    </Card>
  )
}
