/*
 * Leads through the questions that find a child's starting point. A source made for the person and
 * profile feeds the question flow, and the flow's `view` picks what is shown. The intro stays
 * above the waiting card, the notice or the question, and gives way to the closing panel at the
 * end. Until then the reader can put the questions off.
 */
import { Check } from 'lucide-react'
import { useMemo } from 'react'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { skillsApi } from '../api/skills-api.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { counted } from '../growth/sentences.ts'
import {
  NotSavedNotice,
  PreviousButton,
  QuestionCard,
  QuestionsDone,
  QuestionsIntro,
} from './QuestionCard.tsx'
import { questionKey } from './question-flow.ts'
import { type StartAsking, startingPointSource } from './question-sources.ts'
import { useQuestionFlow } from './use-question-flow.ts'

interface StartingPointQuestionsProps {
  personId: string
  name: string
  /** Without one, the child's profile is waited for. */
  profileId?: string
  onLater: () => void
  onDone: () => void
  /**
   * Replaces the usual label of the last button when it is given.
   */
  doneLabel?: string
  titleAs?: 'h1' | 'h2'
}

export function StartingPointQuestions(props: StartingPointQuestionsProps) {
  const { personId, profileId, onLater, onDone, doneLabel, titleAs } = props
  const { t } = useGrowthText()
  // Built anew when `profileId` arrives after the wait, or for another person. Other renders keep
  // the same source.
  const source = useMemo(
    () => startingPointSource(skillsApi, personId, profileId),
    [personId, profileId],
  )
  // `canGoBack` stays in `card`, since the question and the closing panel use it alike.
  const { view, flow, failed, ...card } = useQuestionFlow(source)
  const name = isolated(props.name)
  // A failure is told as not being ready yet, and offers no retry here. Putting the questions off
  // is then the way on, so that button turns from a quiet text into the large primary one.
  const isNotReady = view.kind === 'error'

  // Skipping is an answer like the others: it sends `dont_know` through the same call, along with
  // the `view` it belongs to. The button for later is truly disabled while a move is under way, so
  // that nobody leaves in the middle of it.
  return (
    <div className="flex flex-col gap-3">
      {view.kind === 'done' ? (
        <QuestionsDone
          titleAs={titleAs}
          icon={<Check />}
          title={t('start.doneTitle')}
          body={t('start.doneBody', { name })}
        >
          <AppButton variant="primary" size="lg" onClick={onDone}>
            {doneLabel ?? t('start.doneCta')}
          </AppButton>
          {card.canGoBack && <PreviousButton busy={card.busy} onClick={flow.previous} />}
        </QuestionsDone>
      ) : (
        <QuestionsIntro titleAs={titleAs} title={t('start.title')}>
          {t('start.intro', { name })}
        </QuestionsIntro>
      )}
      {view.kind === 'loading' && (
        <Card role="status" aria-busy="true" className="grid gap-3 py-4">
          <div className="qu-skeleton h-4 w-1/3 rounded-tail" />
          <div className="qu-skeleton h-3.5 rounded-tail" />
          <MutedText>{t('start.looking')}</MutedText>
        </Card>
      )}
      {isNotReady && <Notice role="status">{t('start.notReady')}</Notice>}
      {view.kind === 'asking' && (
        <Card className="flex flex-col gap-3 pb-1">
          <Progress open={view} />
          <QuestionCard
            key={questionKey(view.question)}
            {...card}
            question={view.question}
            onAnswer={(answer) => flow.answer(view, answer)}
            onSkip={() => flow.answer(view, 'dont_know')}
            onPrevious={flow.previous}
          />
        </Card>
      )}
      {failed && <NotSavedNotice>{t('start.failed')}</NotSavedNotice>}
      {view.kind !== 'done' && (
        <div className={isNotReady ? 'grid gap-2' : 'grid'}>
          <AppButton
            variant={isNotReady ? 'primary' : 'text'}
            size={isNotReady ? 'lg' : 'md'}
            disabled={card.busy}
            onClick={onLater}
          >
            {t('start.later')}
          </AppButton>
          <MutedText className="text-center text-caption [text-wrap:balance]">
            {t('start.laterNote')}
          </MutedText>
        </div>
      )}
    </div>
  )
}

/**
 * A follow-up question has no place in the count, so the badge tells how many are pending instead.
 * For the others, position 3 and max 8 give the text those two numbers, each put through `digits`.
 */
function Progress({ open: { question, pending } }: { open: StartAsking }) {
  const { t, digits } = useGrowthText()
  const { branchTitle, followUp, position, max } = question
  return (
    <div className="qu-beside">
      <Eyebrow className="[overflow-wrap:anywhere]">
        <bdi>{branchTitle}</bdi>
      </Eyebrow>
      <Badge>
        {followUp
          ? t('start.followUpLeft', counted(digits, pending))
          : t('start.progress', { position: digits(position), max: digits(max) })}
      </Badge>
    </div>
  )
}
