/*
 * Takes the family from choosing an access to a code that carries it. `IssueCodeFlow` shows the
 * form until `invite` is set, then `CodeReady` takes its place with the code and a summary of what
 * it allows. The access on the page comes from the family's own edits, else from an earlier write
 * for this child, else from the default. A code that is finished after the family has left is not
 * shown here but announced by a lasting warning.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useWrite } from '#ui/use-write.ts'
import { familyCareApi } from '../api/clients.ts'
import { careFailureText } from '../api/errors.ts'
import {
  allowsTheSame,
  type CareAccess,
  type CareChild,
  DEFAULT_CARE_ACCESS,
} from '../api/records.ts'
import { careInviteLink } from '../code.ts'
import { useAccessSummary } from '../shared/access-summary.ts'
import { CareCodeCard } from '../shared/CareCodeCard.tsx'
import { CareStep, PinnedButton } from '../shared/CareStep.tsx'
import { issuing } from '../shared/care-writes.ts'
import { codeInSentence, type IssuedCode } from '../shared/issued-code.ts'
import { AccessFormNotes, CareAccessForm, isAccessChoiceComplete } from './CareAccessForm.tsx'
import { forgetFamilyCare } from './connections.ts'

interface IssueCodeFlowProps {
  child: CareChild
  onDone: () => void
}

/** The family decides the access, and gets a code that carries it. */
export function IssueCodeFlow({ child, onDone }: IssueCodeFlowProps) {
  const { t } = useTranslation('care')
  // Stays null until the first edit, so that an access still held by an earlier write can show
  // through.
  const [chosen, setChosen] = useState<CareAccess | null>(null)
  const [narrowing, setNarrowing] = useState(false)
  const [invite, setInvite] = useState<IssuedCode | null>(null)
  const isHere = useIsShown()
  // Has no time limit, because a code nobody saw being made can still be used.
  const tellOfOther = () =>
    toast.warning(t('issue.madeOtherwise'), { duration: Number.POSITIVE_INFINITY })
  const code = useWrite<IssuedCode, CareAccess>(`care code for ${child.childRef}`, {
    failed: (failure) => careFailureText(t, failure, 'family'),
    // May read `access` although it is declared further down, as long as it is called after that
    // line has run; a call during `useWrite` itself would throw.
    holds: (): CareAccess => access,
    onSaved({ result }) {
      // A ref, so it tells whether the screen is shown when the answer arrives, not when the code
      // was asked for.
      if (isHere.current) setInvite(result)
      else tellOfOther()
    },
    onEarlier() {
      // Nobody may hand on a code that allows more than stands on the page.
      tellOfOther()
      return true
    },
  })

  // Whoever left while an access was sent finds it here again, and may send it once more.
  const access = chosen ?? code.carries ?? DEFAULT_CARE_ACCESS

  // The access that came with the code goes before the one on the page, so that the summary
  // describes the code itself.
  if (invite) {
    return (
      <CodeReady child={child} invite={invite} access={invite.access ?? access} onDone={onDone} />
    )
  }

  // While a write is on its way, the form shows what that write carries, even where the current
  // choice differs.
  const shown = (code.isStill && code.carries) || access
  // Judged by what is shown: with "some" chosen and no part picked, this is false, the button is
  // disabled and the note asks for a part.
  const isComplete = isAccessChoiceComplete(shown, narrowing)
  const issue = () =>
    code.write(
      issuing({
        carries: access,
        send: () => familyCareApi.issue(child, access),
        openInvites: familyCareApi.openInvites,
        // Recognises an open invite as the one asked for here. It must be for this child and allow
        // the same; the order of the parts does not count, so ['motor', 'talk'] matches ['talk',
        // 'motor']. An invite whose access is null is never taken for it.
        isOwn: (one) =>
          one.childRef === child.childRef &&
          one.access !== null &&
          allowsTheSame(one.access, access),
        // By the time the list is shown again, the code may have been used.
        refresh: forgetFamilyCare,
      }),
    )
  return (
    <CareStep
      title={t('issue.title')}
      intro={t('issue.intro', { child: isolated(child.displayName) })}
      onBack={onDone}
    >
      <CareAccessForm
        access={shown}
        onChange={setChosen}
        narrowing={narrowing}
        onNarrowingChange={setNarrowing}
        isStill={code.isStill}
      />
      <AccessFormNotes child={child} problem={code.problem} narrowingEmpty={!isComplete} />
      <PinnedButton busy={code.isBusy} disabled={!isComplete} onClick={() => void issue()}>
        {t('issue.make')}
      </PinnedButton>
    </CareStep>
  )
}

type CodeReadyProps = IssueCodeFlowProps & { invite: IssuedCode; access: CareAccess }

/**
 * Reached once a code exists. Back and the finishing button do the same, since nothing is left to
 * undo.
 */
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
