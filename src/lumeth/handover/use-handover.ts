import { useTranslation } from 'react-i18next'
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { readAgain } from '#core/cache/read-again.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { LumethConflictError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareWindow } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import './texts.ts'

/** What waits for this side: the family reports the handover, and the host confirms it. */
type Step = 'report' | 'confirm'

export const stepLabel = (step: Step) =>
  step === 'report' ? 'handover.delivered' : 'handover.arrived'

/** The window after the step, or what this side is told in place of an error. */
type Recorded = CareWindow | 'handover.already' | 'handover.stale'

/** This side's step of a handover. `isSilent`: whoever presses sees by the step alone how it ended. */
export function useHandover(windowId: string, { isSilent = false } = {}) {
  const { t } = useTranslation('lumeth')
  const key = lumethKeys.window(windowId)
  const { write, isBusy, isStill } = useWrite<Recorded, Step>(`handover ${windowId}`, {
    about: (step) => t(stepLabel(step)),
    failed: t('handover.failed'),
    onSaved({ result }) {
      if (typeof result === 'string') {
        if (!isSilent) toast(t(result))
      } else if (result.id) void keepAnswer(queryClient, key, result)
    },
    hasNoPlace: !isSilent,
  })

  async function find(step: Step): Promise<CareWindow | null> {
    const window = await lumethApi.window(windowId)
    const { arrivalConfirmedAt, arrivalReportedAt } = window.handover
    return (step === 'confirm' ? arrivalConfirmedAt : arrivalReportedAt) ? window : null
  }

  const record = (step: Step) =>
    write({
      carries: step,
      second: 'nothing',
      send: () =>
        lumethApi.reportArrival(windowId).catch(async (failure): Promise<Recorded> => {
          if (!(failure instanceof LumethConflictError)) throw failure
          if (failure.code === 'already_recorded') return 'handover.already'
          const found = await find(step).catch(() => {
            throw failure
          })
          return found ?? 'handover.stale'
        }),
      find: () => find(step),
      refresh: () => readAgain(key),
    })

  return { record, isBusy, isStill }
}
