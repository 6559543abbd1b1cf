/*
 * Puts the questions about one branch to whoever may answer them, and shows a notice to everyone
 * else. Permission is settled before the inner component mounts, so this screen starts no question
 * flow without it. The flow's `view` then decides what stands below the header: a skeleton, a
 * failed read with a retry, the question or the closing panel. Answers and steps back go through
 * the flow, while the ways out of the screen belong to the caller.
 */
import { Check, Sprout } from 'lucide-react'
import { type ReactNode, useMemo } from 'react'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { skillsApi } from '../api/skills-api.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { canAskOnBranch, isBranchShared } from '../growth/permissions.ts'
import { useGrowthPersona } from '../growth/persona.ts'
import type { GrowthText } from '../growth/sentences.ts'
import { GrowthHeader, GrowthSkeleton } from '../growth/Widgets.tsx'
import { NotSavedNotice, PreviousButton, QuestionCard, QuestionsDone } from './QuestionCard.tsx'
import { questionKey } from './question-flow.ts'
import { type BranchDone, branchSource } from './question-sources.ts'
import { useQuestionFlow } from './use-question-flow.ts'

interface GrowthAskScreenProps {
  profileId: string
  branch: string
  onClose: () => void
  onOpenBranch: () => void
}

/** The questions about one branch. A practitioner who may confirm answers them on the family's behalf. */
export function GrowthAskScreen(props: GrowthAskScreenProps) {
  const { branch, onClose } = props
  const { t } = useGrowthText()
  const persona = useGrowthPersona()
  // What follows is the refusal, in two wordings: one for a branch that is shared but not this
  // person's to answer, one for a branch that is not shared.
  if (canAskOnBranch(persona, branch)) return <BranchQuestions {...props} />
  return (
    <div className="flex flex-col gap-3">
      <GrowthHeader
        title={t('growth.ask.title')}
        onBack={onClose}
        backLabel={t('growth.ask.close')}
      />
      <Notice role="status">
        {t(isBranchShared(persona, branch) ? 'practitioner.ask.notYours' : 'growth.path.notShared')}
      </Notice>
    </div>
  )
}

function BranchQuestions({ profileId, branch, ...ways }: GrowthAskScreenProps) {
  const { t } = useGrowthText()
  const { persona } = useGrowthPersona()
  // Another profile or branch gets a new source. Without the memo the flow would be handed a
  // different object at each render.
  const source = useMemo(() => branchSource(skillsApi, profileId, branch), [profileId, branch])
  // `card` keeps what the question's card takes as it is, such as `busy` and `earlier`.
  // `canGoBack` is taken out because the card and the closing panel each narrow it in their own
  // way.
  const { view, flow, failed, canGoBack, ...card } = useQuestionFlow(source)
  // Without a question or a finished branch there is no title, and the header goes without its
  // subtitle.
  const title =
    view.kind === 'asking' ? view.question.branchTitle : view.kind === 'done' && view.branch?.title

  // The card's key joins the source to the question, so that the same question from another source
  // starts with a fresh card and no leftover pick. The earlier answer and the way back reach the
  // card only when the source is `triage`.
  return (
    <div className="flex flex-col gap-3">
      <GrowthHeader
        title={t('growth.ask.title')}
        subtitle={title ? t('growth.ask.about', { branch: isolated(title) }) : undefined}
        onBack={ways.onClose}
        backLabel={t('growth.ask.close')}
      />
      {view.kind === 'loading' && <GrowthSkeleton count={1} />}
      {view.kind === 'error' && <ReadFailed message={t('growth.error')} onRetry={flow.start} />}
      {view.kind === 'asking' && (
        <>
          {persona === 'practitioner' && view.question.asker !== 'therapist' && (
            <Notice>{t(`practitioner.ask.onBehalf.${view.question.asker}`)}</Notice>
          )}
          <Card className="pb-1 pt-4">
            <QuestionCard
              key={`${view.source}/${questionKey(view.question)}`}
              {...card}
              question={view.question}
              earlier={view.source === 'triage' ? card.earlier : null}
              canGoBack={view.source === 'triage' && canGoBack}
              meta={view.question.followUp ? t('growth.ask.lastQuestion') : undefined}
              onAnswer={(answer) => flow.answer(view, answer)}
              onPrevious={flow.previous}
            />
          </Card>
        </>
      )}
      {view.kind === 'done' && (
        <AskDone done={view} {...ways}>
          {canGoBack && !view.searched && (
            <PreviousButton busy={card.busy} onClick={flow.previous} />
          )}
        </AskDone>
      )}
      {failed && <NotSavedNotice>{t('start.failed')}</NotSavedNotice>}
    </div>
  )
}

/**
 * The order of the tests matters. An outcome other than `saved` has its own text, whatever the
 * other fields hold. A saved answer that is `unsure` goes before `said`, so `said` is shown only
 * for a sure one, with a plain text in its place when it is missing.
 */
function headlineOf({ outcome, said, unsure, searched }: BranchDone, t: GrowthText): string {
  if (outcome !== 'saved') return t(`growth.ask.${outcome}`)
  if (unsure) return t(searched ? 'growth.ask.unsureSearching' : 'growth.ask.unsure')
  return said ?? t('growth.ask.recorded')
}

interface AskDoneProps extends Pick<GrowthAskScreenProps, 'onClose' | 'onOpenBranch'> {
  done: BranchDone
  /**
   * Holds the step back to the last question, or nothing when there is no way back or `searched`
   * is set.
   */
  children: ReactNode
}

function AskDone({ done, onClose, onOpenBranch, children }: AskDoneProps) {
  const { t } = useGrowthText()
  const { outcome, branch } = done
  // The button to the branch needs only a started branch, but the line about what comes next also
  // needs a `nextTitle`. A started branch without one still leads on.
  return (
    <QuestionsDone
      icon={outcome === 'saved' && !done.unsure ? <Check /> : <Sprout />}
      title={headlineOf(done, t)}
      body={
        branch?.started &&
        branch.nextTitle && (
          <>
            {t('growth.ask.nextIs')}{' '}
            <b className="block font-bold text-heading">
              <bdi>{branch.nextTitle}</bdi>
            </b>
          </>
        )
      }
    >
      {branch?.started && (
        <AppButton variant="primary" size="lg" onClick={onOpenBranch}>
          {t('growth.ask.seeBranch')}
        </AppButton>
      )}
      <AppButton onClick={onClose}>{t('growth.back')}</AppButton>
      {children}
    </QuestionsDone>
  )
}
