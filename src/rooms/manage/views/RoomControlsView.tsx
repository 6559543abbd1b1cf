import { useTranslation } from 'react-i18next'
import { isSameContent } from '#core/page/same-content.ts'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { roomManageApi } from '../api.ts'
import { ChipChoice } from '../ChipChoice.tsx'
import { Loaded } from '../Loaded.tsx'
import { useStaffRead } from '../reads.ts'
import { SLOW_MODE_OPTIONS } from '../tables.ts'
import { useStaffWrite } from '../use-staff-write.ts'
import type { ViewProps } from './view-props.ts'

/** Shows what the service has, never what was only asked for. */
export function RoomControlsView({ roomId }: ViewProps) {
  const { t } = useTranslation('rooms')
  const read = useStaffRead(roomId, ['controls'], roomManageApi.controls)
  const { isStill: busy, write } = useStaffWrite(roomId, 'controls')
  const change = (to: Parameters<typeof roomManageApi.setControls>[1]) =>
    void write({
      carries: to,
      isRecord: true,
      send: () => roomManageApi.setControls(roomId, to),
      async find() {
        const controls = await roomManageApi.controls(roomId)
        return isSameContent({ ...controls, ...to }, controls)
      },
    })
  return (
    <Loaded read={read} variant="card" lines={2}>
      {(controls) => (
        <>
          <Card className="space-y-2">
            <h2 className="font-bold text-heading">{t('manage.controls.slowMode')}</h2>
            <ChipChoice
              label={t('manage.controls.slowMode')}
              choices={SLOW_MODE_OPTIONS.map(({ key, seconds }) => ({
                value: seconds,
                label: t(`manage.controls.${key}`),
              }))}
              chosen={controls.slowModeSeconds}
              busy={busy}
              onChoose={(slowModeSeconds) => change({ slowModeSeconds })}
            />
            <MutedText>{t('manage.controls.slowNote')}</MutedText>
          </Card>
          <Card className="flex items-center gap-3">
            <div className="min-w-0 flex-1">
              <h2 className="font-bold text-heading">{t('manage.controls.readOnly')}</h2>
              <MutedText>{t('manage.controls.readOnlySub')}</MutedText>
            </div>
            <ToggleSwitch
              label={t('manage.controls.readOnly')}
              checked={controls.readOnly}
              aria-disabled={busy}
              className="aria-disabled:opacity-45"
              onChange={(readOnly) => change({ readOnly })}
            />
          </Card>
          <MutedText className="mx-2">{t('manage.controls.footnote')}</MutedText>
        </>
      )}
    </Loaded>
  )
}
