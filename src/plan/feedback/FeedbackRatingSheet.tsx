/*
 * Asks the questions about one session, keeps the answers as a draft while they are filled in, and
 * sends either the full answer or a skip. Both buttons go through `send`, and its write comes back
 * through `onSaved`, which discards the draft and passes the outcome to `onDone`. A session that
 * no longer takes an answer has the outcome `gone`. When the write finds an earlier answer
 * instead, both buttons are disabled and closing the sheet reports `gone` to the caller.
 */
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { currentLanguage } from '#core/language/language.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useWrite } from '#ui/use-write.ts'
import { type FeedbackDraft, feedbackDrafts, feedbackSubject } from '../drafts.ts'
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
  /** `isWanted`: the sheet that has sent the answer is still open. */
  onDone(outcome: FeedbackOutcome, isWanted: boolean): void
}

/**
 * The form as it was sent, with the button that sent it, so that only this button shows as busy.
 */
type Sent = FeedbackDraft & { outcome: 'submitted' | 'skipped' }

/**
 * A truthy value is enough because the scale starts at 1. A rating of 0 would count as unanswered.
 */
const isComplete = (ratings: Partial<FeedbackRatings>): ratings is FeedbackRatings =>
  FEEDBACK_RATING_KEYS.every((key) => ratings[key])

export function FeedbackRatingSheet(props: FeedbackRatingSheetProps) {
  const { scope, session, questionSet, subtitle, onClose, onDone } = props
  const { t } = useTranslation('plan')
  const { sessionId } = session
  const subject = feedbackSubject(scope, sessionId)
  // What the other parent has answered meanwhile is no draft any more, and stays in this sheet all the same.
  const [form, setForm] = useState(feedbackDrafts.useForm(subject))
  const { ratings, comment } = form
  // The state feeds the fields, and the second call keeps the same values under `subject`, the key
  // that `useForm` is given when the sheet mounts.
  function change(part: Partial<FeedbackDraft>): void {
    setForm({ ...form, ...part })
    feedbackDrafts.change(subject, { ...form, ...part })
  }
  // Only words count for `holdsWork`: ratings alone, or a comment of spaces, leave it false.
  const hasComment = comment.trim() !== ''
  const answer = useWrite<FeedbackOutcome, Sent>(`feedback ${subject}`, {
    failed: t('feedback.failed'),
    // The current form is laid over what the write carries, so ratings and comment are the latest
    // while the outcome stays that of the write.
    holds: (): Sent | undefined => answer.carries && { ...answer.carries, ...form },
    onSaved({ result, isWanted }) {
      // The draft goes for every outcome, `gone` included, since a session that takes no answer
      // has no use for one.
      feedbackDrafts.discard(subject)
      onDone(result, isWanted)
    },
  })
  /** A session takes one answer, from whichever parent it comes first. */
  const isOver = answer.why === 'earlier'
  const isSending = (outcome: Sent['outcome']) =>
    answer.isBusy && answer.carries?.outcome === outcome

  function send(outcome: Sent['outcome'], request: () => Promise<void>) {
    void answer.write({
      carries: { outcome, ...form },
      second: 'double',
      isOnly: true,
      send: () =>
        request().then(
          () => outcome,
          (failure: unknown) => {
            // A gone session becomes a result instead of a failure, so it ends the sheet like a
            // saved answer. Other failures are thrown on to the write.
            if (failure instanceof FeedbackGoneError) return 'gone'
            throw failure
          },
        ),
      // Gives null while the session is still among the pending ones, and `gone` once it has left
      // them. The list can't tell whose answer took it out, so the result is never `submitted`.
      async find() {
        const pending = await sessionFeedbackApi.pending(scope, currentLanguage())
        // No reply isn't an empty list: read as one, it would make a failed read look like a gone
        // session.
        if (!pending) throw new Error('feedback: what is pending could not be read')
        return pending.items.some((item) => item.sessionId === sessionId) ? null : 'gone'
      },
    })
  }

  function submit() {
    // Also narrows `ratings` from partial to the full set, which is what `submit` of the API is
    // given.
    if (!isComplete(ratings)) return
    send('submitted', () => sessionFeedbackApi.submit(scope, sessionId, ratings, comment))
  }

  const actions = (
    <div className="flex flex-col gap-2">
      <ProblemNotice isUnsure={answer.isUnsure}>{answer.problem}</ProblemNotice>
      <AppButton
        variant="primary"
        size="lg"
        busy={isSending('submitted')}
        disabled={answer.isStill || isOver || !isComplete(ratings)}
        onClick={submit}
      >
        {t('feedback.submit')}
      </AppButton>
      {!isComplete(ratings) && <FinePrint>{t('feedback.incomplete')}</FinePrint>}
      {isOver && <FinePrint>{t('feedback.once')}</FinePrint>}
      <AppButton
        variant="text"
        busy={isSending('skipped')}
        disabled={answer.isStill || isOver}
        onClick={() => send('skipped', () => sessionFeedbackApi.skip(scope, sessionId))}
      >
        {t('feedback.skip')}
      </AppButton>
    </div>
  )

  return (
    <DetailSheet
      title={questionSet.title || t('feedback.cardTitle')}
      status={<DotJoined parts={[isolated(session.serviceName), subtitle]} />}
      footer={actions}
      busy={answer.isStill}
      holdsWork={hasComment}
      onClose={isOver ? () => onDone('gone', true) : onClose}
    >
      <fieldset disabled={answer.isStill} className="flex min-w-0 flex-col gap-4">
        {questionSet.ratings.map(({ key, text }) => (
          <Rating
            key={key}
            question={text}
            scale={questionSet.scale}
            value={ratings[key]}
            onChange={(value) => change({ ratings: { ...ratings, [key]: value } })}
          />
        ))}
        {questionSet.comment && (
          <WritingField
            label={questionSet.comment.text}
            rows={3}
            maxLength={questionSet.comment.maxLength}
            placeholder={t('feedback.commentPlaceholder')}
            value={comment}
            onChange={(text) => change({ comment: text })}
          />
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
  // Labels are counted from `min`: on a scale of 1 to 5, rating 3 takes `labels[2]`. With fewer
  // labels than values, the last ratings have none and this gives undefined.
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
