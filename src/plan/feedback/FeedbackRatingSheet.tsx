import { type ReactNode, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { samePersonCheck } from '#core/session/same-person.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { feedbackDrafts, feedbackSubject } from '../drafts.ts'
import { FinePrint } from '../Parts.tsx'
import {
  FEEDBACK_RATING_KEYS,
  type FeedbackQuestionSet,
  type FeedbackRatings,
  type FeedbackScope,
  type PendingFeedbackItem,
} from './records.ts'
import { FeedbackGoneError, sessionFeedbackApi } from './session-feedback-api.ts'

export type FeedbackOutcome = 'submitted' | 'skipped' | 'gone'

interface FeedbackRatingSheetProps {
  scope: FeedbackScope
  session: PendingFeedbackItem
  questionSet: FeedbackQuestionSet
  subtitle: ReactNode
  onClose(): void
  onDone(outcome: FeedbackOutcome): void
}

const isComplete = (ratings: Partial<FeedbackRatings>): ratings is FeedbackRatings =>
  FEEDBACK_RATING_KEYS.every((key) => ratings[key])

export function FeedbackRatingSheet(props: FeedbackRatingSheetProps) {
  const { scope, session, questionSet, subtitle, onClose, onDone } = props
  const { t } = useTranslation('plan', { keyPrefix: 'feedback' })
  const commentId = useId()
  const { sessionId } = session
  const subject = feedbackSubject(scope, sessionId)
  const { ratings, comment } = feedbackDrafts.useForm(subject)
  const [action, setAction] = useState<'submitted' | 'skipped' | 'failed' | null>(null)
  const isBusy = action === 'submitted' || action === 'skipped'
  const hasComment = comment.trim() !== ''

  async function follow(meant: 'submitted' | 'skipped', request: Promise<void>) {
    const isSamePerson = samePersonCheck()
    setAction(meant)
    const outcome = await request.then(
      () => meant,
      (failure) => (failure instanceof FeedbackGoneError ? ('gone' as const) : null),
    )
    if (!outcome) setAction('failed')
    else if (isSamePerson()) {
      feedbackDrafts.discard(subject)
      onDone(outcome)
    }
  }

  function submit() {
    if (!isComplete(ratings)) return
    void follow('submitted', sessionFeedbackApi.submit(scope, sessionId, ratings, comment))
  }

  const actions = (
    <div className="flex flex-col gap-2">
      {action === 'failed' && (
        <Notice tone="error" role="alert">
          {t('failed')}
        </Notice>
      )}
      <AppButton
        variant="primary"
        size="lg"
        busy={action === 'submitted'}
        disabled={isBusy || !isComplete(ratings)}
        onClick={submit}
      >
        {t('submit')}
      </AppButton>
      {!isComplete(ratings) && <FinePrint>{t('incomplete')}</FinePrint>}
      <AppButton
        variant="text"
        busy={action === 'skipped'}
        disabled={isBusy}
        onClick={() => follow('skipped', sessionFeedbackApi.skip(scope, sessionId))}
      >
        {t('skip')}
      </AppButton>
    </div>
  )

  return (
    <DetailSheet
      title={questionSet.title || t('cardTitle')}
      status={<DotJoined parts={[isolated(session.serviceName), subtitle]} />}
      footer={actions}
      busy={isBusy}
      holdsWork={hasComment}
      onClose={onClose}
    >
      <fieldset disabled={isBusy} className="flex min-w-0 flex-col gap-4">
        {questionSet.ratings.map(({ key, text }) => (
          <Rating
            key={key}
            question={text}
            scale={questionSet.scale}
            value={ratings[key]}
            onChange={(value) =>
              feedbackDrafts.change(subject, { ratings: { ...ratings, [key]: value } })
            }
          />
        ))}
        {questionSet.comment && (
          <div className="flex flex-col gap-2">
            <FieldLabel htmlFor={commentId}>{questionSet.comment.text}</FieldLabel>
            <Textarea
              id={commentId}
              rows={3}
              dir={comment ? 'auto' : undefined}
              maxLength={questionSet.comment.maxLength}
              placeholder={t('commentPlaceholder')}
              value={comment}
              onChange={(event) => feedbackDrafts.change(subject, { comment: event.target.value })}
            />
          </div>
        )}
      </fieldset>
    </DetailSheet>
  )
}

interface RatingProps {
  question: string
  scale: FeedbackQuestionSet['scale']
  value: number | undefined
  onChange(value: number): void
}

function Rating({ question, scale: { min, max, labels }, value, onChange }: RatingProps) {
  const { language } = useTranslation().i18n
  const labelOf = (rating: number) => labels[rating - min]
  return (
    <fieldset>
      <legend className="mb-2 font-medium leading-tight">{question}</legend>
      <div className="flex gap-2">
        {Array.from({ length: max - min + 1 }, (_, index) => min + index).map((rating) => (
          <Chip
            key={rating}
            aria-label={labelOf(rating) || undefined}
            className="min-h-10 flex-1 justify-center text-body"
            pressed={rating === value}
            onClick={() => onChange(rating)}
          >
            {localizeDigits(rating, language)}
          </Chip>
        ))}
      </div>
      <div className="mt-1 grid grid-cols-3 gap-2 text-caption text-text-muted">
        <span>{labelOf(min)}</span>
        <span aria-live="polite" className="text-center font-semibold text-sage-text">
          {value && labelOf(value)}
        </span>
        <span className="text-end">{labelOf(max)}</span>
      </div>
    </fieldset>
  )
}
