/*
 * Shows its children only while the practitioner's consent is valid, and otherwise the screen that
 * asks for it. The consent query decides between four outcomes, tested in a fixed order: not
 * offered, valid, not known yet, and known but not valid. Accepting goes through the shared
 * consent change, and the children appear once this same query holds a valid consent.
 */
import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { statusOf } from '#core/http/failure.ts'
import { PRACTITIONER_HOME } from '#core/navigation/tabs.ts'
import { BrandTile } from '#ui/brand/BrandTile.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { ScreenFooter } from '#ui/screen/ScreenFooter.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { AssistantFrame, ThreadRowsSkeleton } from './AssistantFrame.tsx'
import { consentRead } from './reads.ts'
import { isPractitionerConsentValid } from './records.ts'
import { useConsentChange } from './use-consent-change.ts'

/**
 * Runs on every render, also with the null error of a query that has not failed; a missing status
 * counts as 0, which is not in the list.
 */
const isNotOffered = (failure: unknown) => [401, 403, 404].includes(statusOf(failure) ?? 0)

export function AssistantConsentGate({ children }: { children: ReactNode }) {
  const { t } = useTranslation('skills')
  const navigate = useNavigate()
  const consent = useQuery({
    ...consentRead,
    // Replaces the plain retry of consentRead. The count is 0 at the first failure, so a 500 is
    // tried once more, while a 403 is shown at once.
    retry: (failures, failure) => failures < 1 && !isNotOffered(failure),
  })
  const accept = useConsentChange({
    action: 'accept',
    failed: t('practitioner.assistant.consent.failed'),
  })

  // Tested before the cached consent, so a 401, 403 or 404 closes the gate even over children that
  // were already showing.
  if (isNotOffered(consent.error)) {
    return (
      <AssistantFrame>
        <Notice role="status">{t('practitioner.assistant.notHere')}</Notice>
      </AssistantFrame>
    )
  }
  // A consent holds also when reading it again has failed: somebody may be writing behind the gate.
  if (isPractitionerConsentValid(consent.data)) return children
  // Also reached when an older answer without a valid consent is cached and its refetch failed;
  // that gives the retry, not the consent screen.
  if (!consent.isSuccess) {
    return (
      <AssistantFrame>
        {consent.isError && !consent.isFetching ? (
          <ReadFailed message={t('growth.error')} onRetry={consent.refetch} />
        ) : (
          <ThreadRowsSkeleton rows={2} />
        )}
      </AssistantFrame>
    )
  }
  return (
    <AssistantConsentScreen
      onAccept={() => void accept.send()}
      onLater={() => void navigate(PRACTITIONER_HOME)}
      accepting={accept.isBusy}
      problem={accept.problem}
    />
  )
}

interface AssistantConsentScreenProps {
  onAccept: () => void
  onLater: () => void
  accepting: boolean
  problem: string | null
}

/**
 * Declining sends nothing, it only leaves for the home tab. That button is disabled while
 * accepting runs, so nobody leaves in the middle of the request.
 */
function AssistantConsentScreen(props: AssistantConsentScreenProps) {
  const { onAccept, onLater, accepting, problem } = props
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner.assistant.consent' })
  return (
    // The buttons lie outside the frame, and the keyboard must be able to scroll the text.
    <AssistantFrame tabIndex={0}>
      <Card className="flex flex-col gap-3 p-5">
        <div className="flex items-center gap-3">
          <BrandTile className="text-[44px]" />
          <h2 className="qu-display">{t('title')}</h2>
        </div>
        <p className="whitespace-pre-line text-text-secondary">{t('text')}</p>
      </Card>
      <ScreenFooter isPadded>
        <PinnedFooter>
          <div className="flex flex-col gap-2">
            <ProblemNotice tone="warning">{problem}</ProblemNotice>
            <AppButton variant="primary" size="lg" block busy={accepting} onClick={onAccept}>
              {t('accept')}
            </AppButton>
            <AppButton variant="text" block disabled={accepting} onClick={onLater}>
              {t('later')}
            </AppButton>
          </div>
        </PinnedFooter>
      </ScreenFooter>
    </AssistantFrame>
  )
}
