import { useTranslation } from 'react-i18next'
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { readAgain } from '#core/cache/read-again.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { LumethConflictError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareWindow } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { sideOf } from '../rules/window-rules.ts'
import './texts.ts'

/** The window after the step, or what this side is told in place of an error. */
type Recorded = CareWindow | 'handover.already' | 'handover.stale'

/** This side's step of a handover. `isSilent`: whoever presses sees by the step alone how it ended. */
export function useHandover(windowId: string, { isSilent = false } = {}) {
  const { t } = useTranslation('lumeth')
  const userId = useAuthStore((session) => session.userId)
  const key = lumethKeys.window(windowId)
  const { write, isBusy, isStill } = useWrite<Recorded>(`handover ${windowId}`, {
    failed: t('handover.failed'),
    onSaved({ result }) {
      if (typeof result === 'string') {
        if (!isSilent) toast(t(result))
      } else if (result.id) void keepAnswer(queryClient, key, result)
    },
    hasNoPlace: !isSilent,
  })

  async function find(): Promise<CareWindow | null> {
    const window = await lumethApi.window(windowId)
    const { arrivalConfirmedAt, arrivalReportedAt } = window.handover
    return (sideOf(window, userId) === 'host' ? arrivalConfirmedAt : arrivalReportedAt)
      ? window
      : null
  }

  const record = () =>
    write({
      carries: null,
      second: 'nothing',
      send: () =>
        lumethApi.reportArrival(windowId).catch(async (failure): Promise<Recorded> => {
          if (!(failure instanceof LumethConflictError)) throw failure
          if (failure.code === 'already_recorded') return 'handover.already'
          const found = await find().catch(() => {
            throw failure
          })
          return found ?? 'handover.stale'
        }),
      find,
      refresh: () => readAgain(key),
    })

  return { record, isBusy, isStill }
}
