import { Share2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigationType } from 'react-router'
import { useIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useLatest } from '#ui/use-latest.ts'
import { useWrite } from '#ui/use-write.ts'
import { practitionerCareApi } from '../api/clients.ts'
import { type CareErrorCode, careFailureText, toCareError } from '../api/errors.ts'
import { careInviteLink } from '../code.ts'
import { NotVerifiedNotice } from '../licence/NotVerifiedNotice.tsx'
import { CareCodeCard, useCareCodeActions } from '../shared/CareCodeCard.tsx'
import { CareStep, PinnedButton } from '../shared/CareStep.tsx'
import { issuing } from '../shared/care-writes.ts'
import { codeInSentence, type IssuedCode } from '../shared/issued-code.ts'
import { OpenInvitesList } from '../shared/OpenInvitesList.tsx'
import { useLicenceGate } from './use-licence-gate.ts'
import '#care/practitioner-texts.ts'

const OPEN_CODES = queryKeys.care.practitionerInvites()
const FINAL: readonly CareErrorCode[] = ['CARE_INVITE_OPEN_LIMIT', 'NOT_AVAILABLE']

/** The code that a press on "Invite a family" makes, be it the one that has led to this page. */
function useInviteCode() {
  const { t } = useTranslation('care')
  const gate = useLicenceGate()
  const [invite, setInvite] = useState<IssuedCode | null>(null)
  // Whoever reloads the page, or comes back to it, has not asked for another code.
  const [isAsked, setAsked] = useState(useNavigationType() === 'PUSH')
  const code = useWrite<IssuedCode>('care code for a family', {
    failed: (failure) => careFailureText(t, failure),
    onSaved: ({ result }) => setInvite(result),
  })
  const issue = () =>
    void code.write(
      issuing({
        carries: 'a family',
        send: practitionerCareApi.issue,
        openInvites: practitionerCareApi.openInvites,
        isOwn: () => true,
        refresh: () => queryClient.invalidateQueries({ queryKey: OPEN_CODES }),
      }),
    )
  const refusal = code.hasFailed ? toCareError(code.failure).code : null

  const latest = useLatest({ issue, discard: code.discard })
  useEffect(() => {
    if (gate === 'unknown') return
    setAsked(false)
    // The account says so itself by now, and also when it has changed.
    if (gate === 'locked') latest.current.discard()
    else if (isAsked) latest.current.issue()
  }, [gate, isAsked, latest])

  return {
    invite,
    problem: code.problem,
    /** Trying again would change nothing. */
    isFinal: refusal !== null && FINAL.includes(refusal),
    isIssuing: code.isBusy || isAsked,
    isLocked: gate === 'locked' || refusal === 'PRACTITIONER_NOT_VERIFIED',
    issue,
    drop(inviteId: string): void {
      setInvite((held) => (held?.id === inviteId ? null : held))
      // There is room for a new code now.
      if (refusal === 'CARE_INVITE_OPEN_LIMIT') code.discard()
    },
  }
}

export function PractitionerInvitePage({ onBack }: { onBack: () => void }) {
  const { t } = useTranslation('care')
  const { invite, problem, isFinal, isIssuing, isLocked, issue, drop } = useInviteCode()
  const name = accountDisplayName(useIdentityMe().data)
  const code = invite?.code ?? ''
  const written = codeInSentence(code)
  const shared = {
    code,
    link: careInviteLink('family', code),
    shareText: name
      ? t('practitioner.shareText', { name, code: written })
      : t('practitioner.shareTextNoName', { code: written }),
  }
  const { share, copyCode } = useCareCodeActions(shared)
  const isOffered = !(invite || isIssuing || problem)

  return (
    <main className="mx-auto w-full max-w-[40rem] px-gutter pb-10 pt-2">
      <CareStep
        title={t('practitioner.inviteTitle')}
        intro={isLocked || isOffered ? undefined : t('practitioner.inviteIntro')}
        onBack={onBack}
      >
        {isLocked ? (
          <NotVerifiedNotice onRetry={issue} />
        ) : (
          <div className="flex flex-col gap-4">
            {isOffered && (
              <AppButton variant="brand" size="lg" onClick={issue}>
                {t('practitioner.invite')}
              </AppButton>
            )}
            {isIssuing && !invite && (
              <Card>
                <Skeleton lines={4} aria-label={t('practitioner.issuing')} />
              </Card>
            )}
            {problem && <ReadFailed message={problem} onRetry={isFinal ? undefined : issue} />}
            {invite && <CareCodeCard {...shared} expiresAt={invite.expiresAt} actions={false} />}
            {!isIssuing && (
              <OpenInvitesList
                queryKey={OPEN_CODES}
                load={practitionerCareApi.openInvites}
                cancel={practitionerCareApi.cancel}
                touches={OPEN_CODES}
                onClosed={drop}
                describe={() => t('invites.practitionerRow')}
                justMadeId={invite?.id}
              />
            )}
            <MutedText className="px-1">{t('practitioner.inviteFoot')}</MutedText>
            <PinnedButton
              disabled={!invite}
              onClick={() => void share()}
              below={
                <AppButton variant="text" disabled={!invite} onClick={() => void copyCode()}>
                  {t('code.copy')}
                </AppButton>
              }
            >
              <Share2 aria-hidden="true" size={20} />
              {t('code.share')}
            </PinnedButton>
          </div>
        )}
      </CareStep>
    </main>
  )
}
