import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useState } from 'react'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useNotNewest } from '#ui/status/NotNewest.tsx'
import { planApi } from '../api/plan-api.ts'
import type { PlanRef } from '../api/records.ts'
import { agendaRange, refreshDelay } from './week-model.ts'

/** One week of a plan, read again whenever one of its sessions opens or ends, and on every new day. */
export function usePlanWeek(record: PlanRef, start: string, today: string) {
  const cache = useQueryClient()
  const readToday = <Part>(week: readonly string[], read: () => Promise<Part[]>) => ({
    queryKey: [...week, today],
    queryFn: read,
    // What was read the day before stays until there is something newer.
    initialData: () => cache.getQueriesData<Part[]>({ queryKey: week }).pop()?.[1],
    initialDataUpdatedAt: 0,
  })
  const horizon = useQuery({
    queryKey: queryKeys.plan.horizon(record),
    queryFn: () => planApi.getHorizon(record),
  })
  const days = useQuery(
    readToday(queryKeys.plan.days(record, start), () =>
      planApi.getAgendaDays(record, ...agendaRange(start)),
    ),
  )
  const week = useQuery(
    readToday(queryKeys.plan.week(record, start), () =>
      planApi.getAgenda(record, ...agendaRange(start)),
    ),
  )
  // Without a network the read waits, which must not look like loading for ever.
  const hasFailed = week.isError || week.isPaused
  useNotNewest(hasFailed && week.data !== undefined)
  const refresh = useCallback(
    () => void cache.invalidateQueries({ queryKey: queryKeys.plan.record(record) }),
    [cache, record],
  )

  const steps = week.data
  // The answer may be the same as before: what hangs on the time is drawn again all the same.
  const [tick, setTick] = useState(0)
  useEffect(() => {
    const delay = refreshDelay(steps ?? [], Date.now())
    if (delay === null) return undefined
    const timer = setTimeout(() => {
      refresh()
      setTick(tick + 1)
    }, delay)
    return () => clearTimeout(timer)
  }, [steps, refresh, tick])

  return {
    horizon: horizon.data,
    days: days.data,
    steps,
    hasFailed,
    refresh,
  }
}
