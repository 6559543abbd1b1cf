/*
 * Reads the window, has handoverStep work out the step for this side's role, and offers that step
 * as a single button. A press goes through useHandover, which reads the window again afterwards,
 * so the bar goes away once the step is no longer open.
 */
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import { lumethKeys } from '../keys.ts'
import { handoverStep } from '../rules/window-rules.ts'
import { stepLabel, useHandover } from './use-handover.ts'

/** The step of the handover that waits for this side, if one does. Stands over the care group's chat. */
export function CareHandoverBar({ windowId }: { windowId: string }) {
  const { t } = useTranslation('lumeth')
  const read = () => lumethApi.window(windowId)
  const { data: window } = useLoader(lumethKeys.window(windowId), read, { notNewest: null })
  const { record, isBusy } = useHandover(windowId, { isSilent: true })
  // Undefined until the window is read, and falsy without a role. Both end at the return below, as
  // do steps such as `waiting`.
  const step = window?.role && handoverStep(window, window.role)
  if (step !== 'report' && step !== 'confirm') return null

  return (
    <div className="flex flex-none items-center gap-3 border-b border-honey-border bg-honey-wash px-gutter py-2.5">
      <p className="min-w-0 flex-1 text-small">
        {t(step === 'report' ? 'handover.barSeeker' : 'handover.barHost')}
      </p>
      <AppButton variant="primary" size="sm" busy={isBusy} onClick={() => record(step)}>
        {t(stepLabel(step))}
      </AppButton>
    </div>
  )
}
