/*
 * Holds the pieces that the question screens are built from, from the intro through the single
 * question to the closing panel. The question card remembers only the answer tapped on it; the
 * question, the earlier answer and what is allowed come in as props, and each move goes out
 * through a callback. The flow itself is kept by the screens. Headings share one hook for the
 * focus, so that a keyboard or a screen reader follows when one panel replaces another.
 */
import { Check, ChevronLeft } from 'lucide-react'
import { type ReactNode, useEffect, useId, useState } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { bringIntoView } from '#ui/screen/bring-into-view.ts'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { StatePanel } from '#ui/status/StatePanel.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { type TriageAnswer, type TriageQuestion, triageAnswers } from '../api/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { hasThreeWords } from '../growth/sentences.ts'
import type { Move } from './question-flow.ts'

interface QuestionCardProps {
  question: TriageQuestion
  busy: boolean
  onAnswer: (answer: TriageAnswer) => void
  onPrevious: () => void
  canGoBack: boolean
  meta?: string
  /**
   * Without it there is no skip button.
   */
  onSkip?: () => void
  /**
   * Marked as selected until an answer is tapped on this card.
   */
  earlier?: TriageAnswer | null
  /** While there is an unfinished move, no other can be made. */
  unfinished?: Move | null
}

/** One question, inside the card of its screen. Each question needs its own: key it by `questionKey`. */
export function QuestionCard(props: QuestionCardProps) {
  const { question, busy, onAnswer, onPrevious, canGoBack, meta, onSkip, unfinished } = props
  const { t } = useGrowthText()
  const id = useId()
  const heading = useArrivalFocus()
  // With `nearest` a heading that is already in view stays where it is, and any other is moved no
  // further than needed.
  useEffect(() => {
    heading.current?.scrollIntoView({ block: 'nearest' })
  }, [heading])
  // Nothing here resets the pick. A card that was reused for the next question would show the last
  // answer as already given.
  const [picked, setPicked] = useState<TriageAnswer>()
  // The tap wins over the earlier answer: if `dont_know` was given before and another answer is
  // tapped now, only the new one is marked.
  const selected = picked ?? props.earlier
  // With no unfinished move nothing is barred. If `dont_know` is unfinished, the other answers and
  // the way back are barred, but that answer and the skip button can still be pressed to try it
  // again.
  const isBarred = (move: Move) => Boolean(unfinished) && unfinished !== move

  // The answer buttons are only marked as disabled while busy and still take clicks, so a second
  // tap has to be stopped here. The mark is set before the report, and so does not wait for the
  // save.
  function pick(answer: TriageAnswer, report: () => void) {
    if (busy) return
    setPicked(answer)
    report()
  }

  // Pairs a label with its hint. A hint that fails `hasThreeWords` is dropped, and with both gone
  // the box is empty and hides itself. The label is filled in with an empty text, so that the hint
  // can follow in a `bdi` with a direction of its own.
  const hints = [
    ['start.hintYes', question.achievedWhen],
    ['start.hintSometimes', question.emergingWhen],
  ] as const
  return (
    <div className="flex flex-col gap-3">
      {question.followUp && (
        <Badge tone="info" className="self-start">
          {t('start.followUp')}
        </Badge>
      )}
      <h2
        id={id}
        ref={heading}
        tabIndex={-1}
        className="qu-display scroll-mt-16 break-words outline-none"
      >
        <bdi>{question.text}</bdi>
      </h2>
      <div className="text-small text-text-secondary [overflow-wrap:anywhere] empty:hidden">
        {hints.map(
          ([key, text]) =>
            hasThreeWords(text) && (
              <p key={key}>
                <b className="font-semibold">{t(key, { text: '' })}</b>
                <bdi className="ltr:inline-block">{text}</bdi>
              </p>
            ),
        )}
      </div>
      <fieldset aria-labelledby={id} className="mt-1 grid gap-2">
        {triageAnswers.map((answer) => (
          <button
            key={answer}
            type="button"
            aria-pressed={answer === selected}
            // Not disabled while busy, or the keyboard would lose its place.
            aria-disabled={busy || undefined}
            disabled={isBarred(answer)}
            onClick={() => pick(answer, () => onAnswer(answer))}
            className={`flex min-h-14 items-center justify-between gap-3 rounded-field border-[1.5px] px-4 text-start font-semibold transition-colors duration-fast disabled:opacity-45 ${answer === selected ? 'border-sage-text bg-sage-tint text-sage-text' : 'border-input-border text-heading enabled:hover:bg-page'}`}
          >
            {t(`start.answer.${answer}`)}
            <span
              aria-hidden="true"
              className={`grid size-6 flex-none place-items-center rounded-pill border-[1.5px] text-on-dark ${answer === selected ? 'border-teal bg-teal' : 'border-input-border'}`}
            >
              {answer === selected && <Check size={16} strokeWidth={2.6} />}
            </span>
          </button>
        ))}
      </fieldset>
      <div className="-mx-3 -mt-1 flex items-center justify-between gap-2">
        <PreviousButton
          busy={busy}
          disabled={!canGoBack || isBarred('previous')}
          onClick={onPrevious}
        />
        {meta && <MutedText className="px-3 text-end">{meta}</MutedText>}
        {onSkip && (
          <AppButton
            variant="text"
            className="px-3"
            aria-disabled={busy || undefined}
            disabled={isBarred('dont_know')}
            onClick={() => pick('dont_know', onSkip)}
          >
            {t('start.skip')}
          </AppButton>
        )}
      </div>
    </div>
  )
}

interface PreviousButtonProps {
  busy: boolean
  disabled?: boolean
  onClick: () => void
}

/**
 * `busy` tells assistive technology that the button is not to be used now, yet leaves it in the
 * order of focus; `disabled` takes it out. The arrow is mirrored in scripts that run from right to
 * left.
 */
export function PreviousButton({ busy, disabled, onClick }: PreviousButtonProps) {
  const { t } = useGrowthText()
  return (
    <AppButton
      variant="text"
      className="gap-1 px-3"
      aria-disabled={busy || undefined}
      disabled={disabled}
      onClick={onClick}
    >
      <ChevronLeft aria-hidden="true" size={20} className="rtl:-scale-x-100" />
      {t('start.previous')}
    </AppButton>
  )
}

/** Stands below the answers, so that none of them moves, and comes into view: a small phone would hide it. */
export function NotSavedNotice({ children }: { children: string }) {
  // React calls the ref when the notice appears, so one that went away and comes back is brought
  // into view again. The `alert` role has it read out without moving the focus.
  return (
    <Notice tone="warning" role="alert" ref={bringIntoView} className="scroll-mb-3">
      {children}
    </Notice>
  )
}

interface QuestionsDoneProps {
  icon: ReactNode
  title: string
  /**
   * Sets only the level that is announced: 1 for "h1", and 2 for "h2" or when it is left out.
   */
  titleAs?: 'h1' | 'h2'
  body?: ReactNode
  /** The buttons that lead on. */
  children: ReactNode
}

/** Takes the place of the last question, and the focus of the answer that was pressed. */
export function QuestionsDone({ icon, title, titleAs, body, children }: QuestionsDoneProps) {
  const heading = useArrivalFocus()
  return (
    <Card className="flex flex-col gap-2 pb-4">
      <StatePanel
        aria-live="polite"
        className="px-2 pb-5 pt-6 [overflow-wrap:anywhere]"
        icon={icon}
        title={
          // biome-ignore lint/a11y/useSemanticElements: the panel's title is a paragraph.
          <bdi
            ref={heading}
            role="heading"
            aria-level={titleAs === 'h1' ? 1 : 2}
            tabIndex={-1}
            className="block outline-none"
          >
            {title}
          </bdi>
        }
        body={body}
      />
      {children}
    </Card>
  )
}

interface QuestionsIntroProps {
  title: string
  /** "h1" where no bar above it names the page. */
  titleAs?: 'h1' | 'h2'
  children: string
}

/**
 * The title's look goes with its element, so "h1" is also the larger style. The hook may be called
 * inside the markup because nothing returns before it; a condition around it would break the rules
 * of hooks.
 */
export function QuestionsIntro({ title, titleAs: Title = 'h2', children }: QuestionsIntroProps) {
  return (
    <div className="grid gap-1 px-1 pb-1">
      <Title
        ref={useArrivalFocus()}
        tabIndex={-1}
        className={`outline-none ${Title === 'h1' ? 'qu-display' : 'text-lead font-bold text-heading'}`}
      >
        {title}
      </Title>
      <p className="text-small text-text-secondary [overflow-wrap:anywhere]">{children}</p>
    </div>
  )
}
