import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { readAgain } from '#core/cache/read-again.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { HostReview } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { useDisplayName } from '../names.ts'
import { StarRating } from '../parts/StarRating.tsx'

type Mode = 'reply' | 'report'

/** What is typed, by review and mode: words meant for staff must not turn up in a public reply. */
const answers = keepForms({ text: '' }, ({ text }) => text)

interface HostReviewItemProps {
  review: HostReview
  canReply: boolean
}

export function HostReviewItem({ review, canReply }: HostReviewItemProps) {
  const { t, i18n } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const ownId = useAuthStore(({ userId }) => userId)
  const name = useDisplayName(review.fromUid) ?? t('card.someFamily')
  const subjectOf = (mode: Mode) => `${review.id} ${mode}`
  const written = {
    reply: answers.useForm(subjectOf('reply')),
    report: answers.useForm(subjectOf('report')),
  }
  const [opened, setOpened] = useState<Mode | null>(
    (written.reply.text && 'reply') || (written.report.text && 'report') || null,
  )
  const reply = written.reply.text.trim()
  // A review takes one reply. What was corrected too late stays beside the one that has arrived.
  const isCorrected = review.reply !== null && reply !== '' && reply !== review.reply.text
  const mode = opened === 'reply' && !canReply && !isCorrected ? null : opened
  const isTooLate = mode === 'reply' && isCorrected
  const text = mode ? written[mode].text.trim() : ''

  const telling = (sent: Mode) => ({
    about: t(`hostPage.${sent}`),
    failed: t('card.actionFailed'),
    onSaved({ carries }: { carries: string }) {
      toast.success(t(sent === 'reply' ? 'host.saved' : 'hostPage.reported'))
      // An answer that is found late must not close what is written by now.
      setOpened((now) => (now === sent ? null : now))
      answers.discard(subjectOf(sent), { text: carries })
    },
    // The form says so itself, for as long as it holds what was not sent.
    onEarlier: ({ isWanted }: { isWanted: boolean }) => isWanted,
    holds: () => answers.formOf(subjectOf(sent)).text,
    hasNoPlace: true,
  })
  const writes = {
    reply: useWrite<unknown, string>(`reply to ${review.id}`, telling('reply')),
    report: useWrite<unknown, string>(`report of ${review.id}`, telling('report')),
  }
  const busy = writes.reply.isStill || writes.report.isStill

  async function findReply({ beyond }: { beyond: number }) {
    const { reviews } = await lumethApi.host(ownId ?? '')
    const reply = reviews.find(({ id }) => id === review.id)?.reply
    // Another device may have been quicker, with other words.
    return beyond === 0 && reply?.text === text ? reply : null
  }

  const send = (sent: Mode) =>
    writes[sent].write({
      carries: written[sent].text,
      second: 'double',
      send: () => lumethApi[sent === 'reply' ? 'replyToRating' : 'reportRating'](review.id, text),
      // A report leaves nothing that could be read.
      find: sent === 'reply' ? findReply : undefined,
      refresh: () => readAgain(lumethKeys.hosts),
    })

  const toggle = (own: Mode, label: string) => (
    <AppButton
      variant="text"
      size="sm"
      className="px-2"
      aria-expanded={mode === own}
      onClick={() => !busy && setOpened(mode === own ? null : own)}
    >
      {label}
    </AppButton>
  )

  return (
    <article aria-label={name} className="flex flex-col gap-2 px-4 pb-2 pt-3">
      <div className="flex flex-wrap items-center gap-x-2">
        <StarRating value={review.stars} size={16} />
        <bdi className="min-w-0 break-words font-bold text-heading">{name}</bdi>
        <MutedText className="ms-auto">{formatDayMonth(review.at, i18n.language)}</MutedText>
      </div>
      {review.text && <WrittenText>{review.text}</WrittenText>}
      {review.reply && (
        <div className="rounded-field bg-cream-warm px-3 py-2">
          <Eyebrow>{t('hostPage.reply')}</Eyebrow>
          <WrittenText>{review.reply.text}</WrittenText>
        </div>
      )}
      <div className="-ms-2 flex gap-2">
        {(canReply || isCorrected) && toggle('reply', t('hostPage.replyAction'))}
        {toggle('report', t('hostPage.report'))}
      </div>
      {mode && (
        <div className="mb-2 flex flex-col items-start gap-2">
          <Textarea
            aria-label={t(`hostPage.${mode}Ph`)}
            placeholder={t(`hostPage.${mode}Ph`)}
            readOnly={busy}
            value={written[mode].text}
            onChange={({ target }) => answers.change(subjectOf(mode), { text: target.value })}
          />
          <ProblemNotice isUnsure>{isTooLate && common('write.earlier')}</ProblemNotice>
          {isTooLate ? (
            <AppButton onClick={() => answers.discard(subjectOf(mode))}>
              {common('actions.discard')}
            </AppButton>
          ) : (
            <AppButton
              variant="brand"
              disabled={!text}
              busy={writes[mode].isBusy}
              onClick={() => send(mode)}
            >
              {t(`hostPage.${mode}Send`)}
            </AppButton>
          )}
        </div>
      )}
    </article>
  )
}
