import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { changeHeld } from '#core/cache/held-reads.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useOpening } from '#ui/screen/use-opening.ts'
import { feedbackDrafts, feedbackSubject } from '../drafts.ts'
import type { ClinicRecord } from '../planner/clinic-records.ts'
import type { PendingFeedback } from './records.ts'
import { sessionFeedbackApi } from './session-feedback-api.ts'

const without =
  (answered: string) =>
  (pending: PendingFeedback): PendingFeedback => ({
    ...pending,
    items: pending.items.filter(({ sessionId }) => sessionId !== answered),
  })

/**
 * The sessions that wait for the family's word, as the plan was opened with them. They stand above its week,
 * and any day there may have a finger on its way to it: what is read later waits for the next opening.
 */
export function usePendingFeedback(
  { ownerRef, subjectRef, live }: ClinicRecord,
  locale: 'fa' | 'en',
) {
  const cache = useQueryClient()
  const queryKey = [...queryKeys.plan.record({ ownerRef, subjectRef }), 'feedback', locale]
  const id = queryKey.join('/')
  const enabled = live && sessionFeedbackApi.isConfigured()
  const { data, isError } = useQuery({
    ...AT_ONCE,
    queryKey,
    enabled,
    gcTime: Number.POSITIVE_INFINITY,
    async queryFn() {
      const read = await sessionFeedbackApi.pending(
        { clinicId: ownerRef, patientRef: subjectRef },
        locale,
      )
      if (!read) throw new Error('What waits for feedback could not be read')
      return read
    },
  })

  const { isOpen, opening, setOpening } = useOpening(
    id,
    enabled ? data : undefined,
    Boolean(data) || isError || !enabled,
  )

  useEffect(() => {
    if (!data) return
    const scope = { clinicId: ownerRef, patientRef: subjectRef }
    const waiting = data.items.map(({ sessionId }) => feedbackSubject(scope, sessionId))
    feedbackDrafts.discardSettled(
      (subject) => subject.startsWith(feedbackSubject(scope)) && !waiting.includes(subject),
    )
  }, [data, ownerRef, subjectRef])

  return {
    /** The week can be drawn: nothing comes above it any more. */
    isOpen,
    pending: isOpen ? opening?.value : undefined,
    forget(answered: string): void {
      setOpening((now) => now && { ...now, value: now.value && without(answered)(now.value) })
      void changeHeld(cache, queryKey, without(answered))
    },
  }
}
