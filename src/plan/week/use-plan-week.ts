import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useState } from 'react'
import { queryKeys } from '#core/cache/query-keys.ts'
import { toIsoDay } from '#ui/time/calendar.ts'
import { planApi } from '../api/plan-api.ts'
import type { PlanRef } from '../api/records.ts'
import { agendaRange, refreshDelay } from './week-model.ts'

const presentDay = () => toIsoDay(new Date())

/** The present day. It follows midnight, and draws its owner again only then. */
export function useToday(): string {
  const [today, setToday] = useState(presentDay)
  useEffect(() => {
    const timer = setInterval(() => setToday(presentDay()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return today
}

/** One week of a plan, read again whenever one of its sessions opens or ends. */
export function usePlanWeek(record: PlanRef, start: string) {
  const cache = useQueryClient()
  const horizon = useQuery({
    queryKey: queryKeys.plan.horizon(record),
    queryFn: () => planApi.getHorizon(record),
  })
  const days = useQuery({
    queryKey: queryKeys.plan.days(record, start),
    queryFn: () => planApi.getAgendaDays(record, ...agendaRange(start)),
  })
  const week = useQuery({
    queryKey: queryKeys.plan.week(record, start),
    queryFn: () => planApi.getAgenda(record, ...agendaRange(start)),
  })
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
    /** Without a network the read waits, which must not look like loading for ever. */
    hasFailed: week.isError || week.isPaused,
    refresh,
  }
}
