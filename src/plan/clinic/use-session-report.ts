import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { queryKeys } from '#core/cache/query-keys.ts'
import { clinicApi } from './clinic-api.ts'
import { type ClinicErrorCode, toClinicError } from './errors.ts'
import { type ClinicBooking, isBookingOpenable } from './records.ts'
import { draftOf, forgetDraft, keepDraft, type ReportTexts } from './report-drafts.ts'

type ReportView = 'write' | 'review' | 'incomplete' | 'delivered' | 'closed'

/** After these the booking may not be as it is shown: somebody else was faster, or the answer was lost. */
const BOOKING_REFETCH_CODES: ClinicErrorCode[] = [
  'ALREADY_DELIVERED',
  'BOOKING_NOT_ACTIVE',
  'OFFLINE',
]

/** Belongs to the page and not to its form: no skeleton or notice takes away what was written. */
export function useSessionReport(clinicId: string, bookingId: string) {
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
  const [texts, setTexts] = useState(() => draftOf(bookingId))
  const [isBusy, setBusy] = useState(false)
  const [failure, setFailure] = useState<{ code: ClinicErrorCode; status: typeof status }>()

  // What can no longer be saved stays in sight until the page is left.
  const isOver = read.data && !isBookingOpenable(read.data.booking)
  useEffect(() => {
    if (isOver) forgetDraft(bookingId)
  }, [isOver, bookingId])

  const touchToday = () =>
    void cache.invalidateQueries({ queryKey: queryKeys.clinic.today(clinicId) })

  async function run(action: () => Promise<void>) {
    setBusy(true)
    setFailure(undefined)
    try {
      await action()
      touchToday()
    } catch (error) {
      const { code } = toClinicError(error)
      setFailure({ code, status })
      if (BOOKING_REFETCH_CODES.includes(code)) {
        void cache.invalidateQueries({ queryKey })
        touchToday()
      }
    }
    setBusy(false)
  }

  function apply(booking: ClinicBooking) {
    // A read that began earlier would bring the former state back.
    void cache.cancelQueries({ queryKey })
    cache.setQueryData(queryKey, { booking, needsArtefact: read.data?.needsArtefact ?? false })
  }

  /** Also when the page has been left meanwhile. */
  function finish(booking: ClinicBooking, how: 'delivered' | 'closed') {
    apply(booking)
    forgetDraft(bookingId)
    setView(how)
  }

  return {
    read,
    view,
    setView,
    texts,
    type(changed: Partial<ReportTexts>) {
      const written = { ...texts, ...changed }
      setTexts(written)
      keepDraft(bookingId, written)
    },
    isBusy,
    /** It is out of date once the booking has moved on. */
    failureCode: failure?.status === status ? failure?.code : undefined,
    start: () => run(async () => apply(await clinicApi.start(clinicId, bookingId))),
    save: (booking: ClinicBooking) =>
      run(async () => {
        await clinicApi.deliver(clinicId, bookingId, texts.notes, texts.outcome)
        finish({ ...booking, executionStatus: 'completed' }, 'delivered')
      }),
    closeIncomplete: () =>
      run(async () => {
        finish(await clinicApi.closeIncomplete(clinicId, bookingId, texts.reason), 'closed')
      }),
  }
}

export type SessionReport = ReturnType<typeof useSessionReport>
