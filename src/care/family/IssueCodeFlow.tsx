import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { familyCareApi } from '../api/clients.ts'
import { type CareAccess, type CareChild, DEFAULT_CARE_ACCESS } from '../api/records.ts'
import { careInviteLink } from '../code.ts'
import { useAccessSummary } from '../shared/access-summary.ts'
import { CareCodeCard } from '../shared/CareCodeCard.tsx'
import { CareStep, PinnedButton } from '../shared/CareStep.tsx'
import { codeInSentence, type IssuedCode, withItsCode } from '../shared/issued-code.ts'
import { useCareCall } from '../shared/use-care-call.ts'
import { AccessFormNotes, CareAccessForm, isAccessChoiceComplete } from './CareAccessForm.tsx'
import { forgetFamilyCare } from './connections.ts'

interface IssueCodeFlowProps {
  child: CareChild
  onDone: () => void
}

/** The family decides the access, and gets a code that carries it. */
export function IssueCodeFlow({ child, onDone }: IssueCodeFlowProps) {
  const { t } = useTranslation('care')
  const [access, setAccess] = useState(DEFAULT_CARE_ACCESS)
  const [narrowing, setNarrowing] = useState(false)
  const [invite, setInvite] = useState<IssuedCode | null>(null)
  const { isBusy, error, run } = useCareCall()

  if (invite) {
    return (
      <CodeReady child={child} invite={invite} access={invite.access ?? access} onDone={onDone} />
    )
  }

  const isComplete = isAccessChoiceComplete(access, narrowing)
  // By the time the list is shown again, the code may have been used.
  const issue = () => familyCareApi.issue(child, access).then(withItsCode).finally(forgetFamilyCare)
  return (
    <CareStep
      title={t('issue.title')}
      intro={t('issue.intro', { child: isolated(child.displayName) })}
      onBack={onDone}
    >
      <CareAccessForm
        access={access}
        onChange={setAccess}
        narrowing={narrowing}
        onNarrowingChange={setNarrowing}
      />
      <AccessFormNotes child={child} error={error} narrowingEmpty={!isComplete} />
      <PinnedButton busy={isBusy} disabled={!isComplete} onClick={() => void run(issue, setInvite)}>
        {t('issue.make')}
      </PinnedButton>
    </CareStep>
  )
}

type CodeReadyProps = IssueCodeFlowProps & { invite: IssuedCode; access: CareAccess }

function CodeReady({ child, invite: { code, expiresAt }, access, onDone }: CodeReadyProps) {
  const { t } = useTranslation('care')
  const { level, branches } = useAccessSummary(access)
  return (
    <CareStep
      title={t('issue.readyTitle')}
      intro={t('issue.readyIntro', { child: isolated(child.displayName) })}
      onBack={onDone}
    >
      <CareCodeCard
        code={code}
        expiresAt={expiresAt}
        link={careInviteLink('practitioner', code)}
        shareText={t('issue.shareText', {
          child: child.displayName,
          code: codeInSentence(code),
        })}
      />
      <Card>
        <Eyebrow as="h2">{t('issue.offeredOverline')}</Eyebrow>
        <p className="mt-1 text-small">{`${level} ${branches}`}</p>
      </Card>
      <AppButton size="lg" onClick={onDone}>
        {t('issue.finish')}
      </AppButton>
    </CareStep>
  )
}
