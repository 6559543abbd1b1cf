import { useEffect, useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { Card } from '#ui/lists/Card.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { feedbackDrafts, feedbackSubject } from '../drafts.ts'
import { FeedbackRatingSheet } from '../lazy-sheets.ts'
import type { FeedbackOutcome } from './FeedbackRatingSheet.tsx'
import type { FeedbackScope, PendingFeedback, PendingFeedbackItem } from './records.ts'
import { sessionFeedbackApi } from './session-feedback-api.ts'

/** The sessions that wait for the family's word; nothing while there is none. */
export function SessionFeedbackCard({ clinicId, patientRef }: FeedbackScope) {
  const locale = useTranslation().i18n.language === 'en' ? 'en' : 'fa'
  const props = { clinicId, patientRef, locale } as const
  return <PendingSessions key={`${clinicId}/${patientRef}/${locale}`} {...props} />
}

function forgetAnswered(scope: FeedbackScope, { items }: PendingFeedback): void {
  const waiting = items.map(({ sessionId }) => feedbackSubject(scope, sessionId))
  feedbackDrafts.discardSettled(
    (subject) => subject.startsWith(feedbackSubject(scope)) && !waiting.includes(subject),
  )
}

function PendingSessions({
  clinicId,
  patientRef,
  locale,
}: FeedbackScope & { locale: 'fa' | 'en' }) {
  const { t } = useTranslation('plan', { keyPrefix: 'feedback' })
  const titleId = useId()
  const card = useRef<HTMLDivElement>(null)
  const [pending, setPending] = useState<PendingFeedback | null>(null)
  const [opened, setOpened] = useState<PendingFeedbackItem | null>(null)
  useEffect(() => {
    const scope = { clinicId, patientRef }
    let isNewest = true
    void sessionFeedbackApi.pending(scope, locale).then((read) => {
      if (!isNewest) return
      setPending(read)
      if (read) forgetAnswered(scope, read)
    })
    return () => {
      isNewest = false
    }
  }, [clinicId, patientRef, locale])
  if (!pending?.items.length) return null

  const finish = (answered: string, outcome: FeedbackOutcome, isWanted: boolean) => {
    const isOther = ({ sessionId }: PendingFeedbackItem) => sessionId !== answered
    // The row that the sheet would give the focus back to goes with it.
    const heir = pending.items.some(isOther) ? card.current : card.current?.nextElementSibling
    flushSync(() => {
      setPending((now) => now && { ...now, items: now.items.filter(isOther) })
      setOpened((now) => (now && isOther(now) ? now : null))
    })
    if (isWanted) heir?.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true })
    if (outcome === 'submitted') toast.success(t('thanks'))
  }

  const captionOf = ({ deliveredAt, practitionerName }: PendingFeedbackItem) => (
    <DotJoined
      parts={[formatDayMonth(deliveredAt, locale), practitionerName && isolated(practitionerName)]}
    />
  )
  return (
    <Card ref={card} padded={false} role="region" aria-labelledby={titleId}>
      <Eyebrow as="h2" id={titleId} className="px-4 pt-3">
        {t('cardTitle')}
      </Eyebrow>
      <div className="divide-y divide-hairline">
        {pending.items.map((item) => (
          <ListRow
            key={item.sessionId}
            aria-haspopup="dialog"
            title={<bdi>{item.serviceName}</bdi>}
            caption={captionOf(item)}
            trailing={<span className="font-semibold text-teal">{t('rate')}</span>}
            onClick={() => setOpened(item)}
          />
        ))}
      </div>
      {opened && (
        <FeedbackRatingSheet
          scope={{ clinicId, patientRef }}
          session={opened}
          questionSet={pending.questionSet}
          subtitle={captionOf(opened)}
          onClose={() => setOpened(null)}
          onDone={(...how) => finish(opened.sessionId, ...how)}
        />
      )}
    </Card>
  )
}
