/*
 * Lists the sessions that wait for feedback and opens the rating sheet for the one pressed. When
 * the sheet is done, `finish` has the session taken out of `pending`, closes the sheet if it still
 * shows that session, and moves the focus to a button that remains. `opened` holds the item itself
 * and not its place in the list, so a row that disappears doesn't change what the sheet shows.
 */
import { useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { DEFAULT_TIME_ZONE } from '#core/time/time-zones.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { Card } from '#ui/lists/Card.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { FeedbackRatingSheet } from '../lazy-sheets.ts'
import { OwnTime } from '../Parts.tsx'
import type { FeedbackOutcome } from './FeedbackRatingSheet.tsx'
import type { FeedbackScope, PendingFeedback, PendingFeedbackItem } from './records.ts'

interface SessionFeedbackCardProps {
  scope: FeedbackScope
  pending: PendingFeedback
  /** Takes an answered session out of what is `pending`. */
  forget(sessionId: string): void
}

export function SessionFeedbackCard({ scope, pending, forget }: SessionFeedbackCardProps) {
  const { t, i18n } = useTranslation('plan', { keyPrefix: 'feedback' })
  const titleId = useId()
  const card = useRef<HTMLDivElement>(null)
  const [opened, setOpened] = useState<PendingFeedbackItem | null>(null)

  const finish = (answered: string, outcome: FeedbackOutcome, isWanted: boolean) => {
    const isOther = ({ sessionId }: PendingFeedbackItem) => sessionId !== answered
    // The row that the sheet would give the focus back to goes with it.
    const heir = pending.items.some(isOther) ? card.current : card.current?.nextElementSibling
    // The answered row and its sheet must be out of the page before a button is looked up, or the
    // focus could land on that row.
    flushSync(() => {
      forget(answered)
      // A late answer for one session leaves open a sheet that has since been opened for another.
      setOpened((now) => (now && isOther(now) ? now : null))
    })
    // With two sessions and one answered, this is the row that is left. After the last one, it is
    // the first enabled button in the element that followed the card.
    if (isWanted) heir?.querySelector<HTMLElement>('button:enabled')?.focus({ preventScroll: true })
    if (outcome === 'submitted') toast.success(t('thanks'))
  }

  const captionOf = ({ deliveredAt, practitionerName }: PendingFeedbackItem) => {
    // Formatted without a zone, to compare with the day in the default zone. Near midnight the two
    // can differ, say 4 and 5 May, and only then is this one shown as well.
    const own = formatDayMonth(deliveredAt, i18n.language)
    // The service doesn't say in which zone the centre is. The plan, too, takes this one where it can't tell.
    const day = formatDayMonth(deliveredAt, i18n.language, DEFAULT_TIME_ZONE)
    return (
      <>
        <DotJoined parts={[day, practitionerName && isolated(practitionerName)]} />
        {own !== day && <OwnTime when={own} />}
      </>
    )
  }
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
          scope={scope}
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
