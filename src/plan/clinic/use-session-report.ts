import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { clinicApi } from './clinic-api.ts'
import { toClinicError } from './errors.ts'
import { type ClinicBooking, isBookingOpenable } from './records.ts'

const NOTHING_WRITTEN = { notes: '', outcome: '', reason: '' }
type ReportTexts = typeof NOTHING_WRITTEN

/** What is written in unsaved reports, by booking. */
const unsaved = keepForms(NOTHING_WRITTEN, (texts) => Object.values(texts).join(''))

type ReportView = 'write' | 'review' | 'incomplete' | 'delivered' | 'closed'

interface Step {
  booking: ClinicBooking
  /** Null for a session that has only begun. */
  view: 'delivered' | 'closed' | null
}

/** What was written, and how the booking stood when the button was pressed. */
type Sent = Partial<ReportTexts> & { pressedAt?: ClinicBooking['executionStatus'] }

/** The report of one booking, kept by the page and not by its form: no skeleton or notice takes it away. */
export function useSessionReport(clinicId: string, bookingId: string) {
  const { t } = useTranslation('clinic', { keyPrefix: 'report' })
  const cache = useQueryClient()
  const queryKey = queryKeys.clinic.booking(clinicId, bookingId)
  const read = useQuery({
    queryKey,
    queryFn: async () => ({
      booking: await clinicApi.booking(clinicId, bookingId),
      needsArtefact: await clinicApi.requiresArtefact(clinicId, bookingId),
    }),
    enabled: clinicId !== '' && bookingId !== '',
    staleTime: 15_000,
    retry: false,
    networkMode: 'always',
  })
  const status = read.data?.booking.executionStatus
  const [view, setView] = useState<ReportView>('write')
  // What can no longer be saved stays in sight until the page is left, and is kept no longer.
  const [texts, setTexts] = useState(unsaved.useForm(bookingId))

  const change = useWrite<Step, Sent>(`booking ${bookingId}`, {
    failed: (failure) => t(`err.${toClinicError(failure).code}`),
    onSaved({ result, isWanted }) {
      apply(result.booking)
      if (!result.view) return
      unsaved.discard(bookingId)
      setView(result.view)
      if (!isWanted)
        toast.success(t(result.view === 'closed' ? 'incompleteDoneTitle' : 'doneTitle'))
    },
  })

  const isOver = read.data && !isBookingOpenable(read.data.booking)
  useEffect(() => {
    if (isOver) unsaved.discard(bookingId)
  }, [isOver, bookingId])

  /** Sends a step. No report can be read again: after no answer, only the booking tells what became of it. */
  function send(written: Partial<ReportTexts>, request: () => Promise<Step>) {
    void change.write({
      carries: { ...written, pressedAt: status },
      second: 'nothing',
      send: request,
      refresh: () =>
        Promise.all([
          cache.invalidateQueries({ queryKey }),
          cache.invalidateQueries({ queryKey: queryKeys.clinic.today(clinicId) }),
        ]),
    })
  }

  function apply(booking: ClinicBooking) {
    const needsArtefact = read.data?.needsArtefact ?? false
    void keepAnswer(cache, queryKey, { booking, needsArtefact })
  }

  return {
    read,
    view,
    setView,
    texts,
    type(changed: Partial<ReportTexts>) {
      setTexts({ ...texts, ...changed })
      unsaved.change(bookingId, changed)
    },
    isBusy: change.isBusy,
    isStill: change.isStill,
    /** Null once the booking has moved on: what went wrong before is then out of date. */
    problem: change.carries?.pressedAt === status ? change.problem : null,
    start: () =>
      send({}, async () => ({ booking: await clinicApi.start(clinicId, bookingId), view: null })),
    save: (booking: ClinicBooking) =>
      send(texts, async () => {
        await clinicApi.deliver(clinicId, bookingId, texts.notes, texts.outcome)
        return { booking: { ...booking, executionStatus: 'completed' }, view: 'delivered' }
      }),
    closeIncomplete: () =>
      send(texts, async () => ({
        booking: await clinicApi.closeIncomplete(clinicId, bookingId, texts.reason),
        view: 'closed',
      })),
  }
}

export type SessionReport = ReturnType<typeof useSessionReport>
