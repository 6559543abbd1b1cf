import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { queryKeys } from '#core/cache/query-keys.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { clinicApi } from './clinic-api.ts'
import { type ClinicErrorCode, toClinicError } from './errors.ts'
import type { ClinicBooking } from './records.ts'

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
  const [texts, setTexts] = useState({ notes: '', outcome: '', reason: '' })
  const [isBusy, setBusy] = useState(false)
  const [failure, setFailure] = useState<{ code: ClinicErrorCode; status: typeof status }>()

  const isUnsaved = view !== 'delivered' && view !== 'closed' && Object.values(texts).some(Boolean)
  useEffect(() => (isUnsaved ? holdPage() : undefined), [isUnsaved])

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

  return {
    read,
    view,
    setView,
    texts,
    type: (changed: Partial<typeof texts>) => setTexts((before) => ({ ...before, ...changed })),
    isBusy,
    /** It is out of date once the booking has moved on. */
    failureCode: failure?.status === status ? failure?.code : undefined,
    start: () => run(async () => apply(await clinicApi.start(clinicId, bookingId))),
    save: () =>
      run(async () => {
        await clinicApi.deliver(clinicId, bookingId, texts.notes, texts.outcome)
        // Whoever comes back here must not be offered the form again.
        void cache.invalidateQueries({ queryKey, refetchType: 'none' })
        setView('delivered')
      }),
    closeIncomplete: () =>
      run(async () => {
        apply(await clinicApi.closeIncomplete(clinicId, bookingId, texts.reason))
        setView('closed')
      }),
  }
}

export type SessionReport = ReturnType<typeof useSessionReport>
