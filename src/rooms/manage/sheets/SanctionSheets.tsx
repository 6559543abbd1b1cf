import { useEffect, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { reshapeInput } from '#ui/controls/reshape-input.ts'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import type { RoomTint } from '../../rules/rooms.ts'
import { roomManageApi } from '../api.ts'
import { ChipChoice } from '../ChipChoice.tsx'
import { MemberLine, useRoomText } from '../RoomManageUiParts.tsx'
import { customPauseMinutes, RESTRICT_PRESETS, type RestrictUnit, typedAmount } from '../tables.ts'
import { useStaffWrite } from '../use-staff-write.ts'
import { ReasonSheet } from './ReasonSheet.tsx'

interface SanctionProps {
  roomId: string
  target: { userId: string; name: string; role: string | null }
  tint: RoomTint
  open: boolean
  onClose: () => void
}

export function WarnSheet({ target, tint, ...sheet }: SanctionProps) {
  const { t } = useTranslation('rooms')
  const [typed, setTyped] = useState('')
  const note = typed.trim() || undefined
  const isWriting = note !== undefined
  useEffect(() => (isWriting ? holdPage() : undefined), [isWriting])
  return (
    <ReasonSheet
      {...sheet}
      texts={{
        title: t('manage.warn.title'),
        description: t('manage.warn.sub'),
        cta: t('manage.warn.cta'),
        toast: t('manage.warn.toast'),
      }}
      send={(reasonId) => roomManageApi.warn(sheet.roomId, target.userId, { reasonId, note })}
      below={
        <Textarea
          rows={2}
          dir={typed ? 'auto' : undefined}
          aria-label={t('manage.warn.notePlaceholder')}
          placeholder={t('manage.warn.notePlaceholder')}
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
      }
    >
      <MemberLine {...target} tint={tint} />
    </ReasonSheet>
  )
}

export function RestrictSheet({ target, tint, ...sheet }: SanctionProps) {
  const { t, stamp } = useRoomText()
  /** Null for a length of one's own. */
  const [preset, setPreset] = useState<number | null>(RESTRICT_PRESETS[0].minutes)
  const [amount, setAmount] = useState('1')
  const [unit, setUnit] = useState<RestrictUnit>('hours')
  const minutes = preset ?? customPauseMinutes(amount, unit)
  const end = useMemo(() => minutes && Date.now() + minutes * 60_000, [minutes])
  return (
    <ReasonSheet
      {...sheet}
      texts={{
        title: t('manage.restrict.title'),
        description: t('manage.restrict.sub'),
        cta: t('manage.restrict.cta'),
        toast: t('manage.restrict.toast'),
      }}
      send={
        minutes === null
          ? null
          : (reasonId) => roomManageApi.restrict(sheet.roomId, target.userId, { minutes, reasonId })
      }
      outcome={
        end && (
          <p role="status" className="pb-2 text-center text-small font-semibold text-warning-text">
            {t('manage.restrict.preview', { when: stamp(end) })}
          </p>
        )
      }
    >
      <MemberLine {...target} tint={tint} />
      <ChipChoice
        label={t('manage.restrict.length')}
        choices={[
          ...RESTRICT_PRESETS.map(({ key, minutes }) => ({
            value: minutes,
            label: t(`manage.restrict.${key}`),
          })),
          { value: null, label: t('manage.restrict.dCustom') },
        ]}
        chosen={preset}
        onChoose={setPreset}
      />
      {preset === null && (
        <div className="space-y-2">
          <div className="flex items-center gap-3">
            <TextInput
              dir="ltr"
              inputMode="numeric"
              aria-label={t('manage.restrict.amount')}
              aria-invalid={minutes === null}
              className="h-tap w-20 flex-none text-center"
              value={amount}
              onChange={(event) => setAmount(reshapeInput(event.target, typedAmount))}
            />
            <ChipChoice<RestrictUnit>
              label={t('manage.restrict.unit')}
              choices={[
                { value: 'minutes', label: t('manage.restrict.unitMinutes') },
                { value: 'hours', label: t('manage.restrict.unitHours') },
                { value: 'days', label: t('manage.restrict.unitDays') },
              ]}
              chosen={unit}
              onChoose={setUnit}
            />
          </div>
          <MutedText>{t('manage.restrict.bounds')}</MutedText>
        </div>
      )}
    </ReasonSheet>
  )
}

export function BanSheet({ target, tint, ...sheet }: SanctionProps) {
  const { t } = useTranslation('rooms')
  return (
    <ReasonSheet
      {...sheet}
      danger
      texts={{
        title: t('manage.ban.title'),
        description: t('manage.ban.body'),
        cta: t('manage.ban.cta'),
        toast: t('manage.ban.toast'),
      }}
      send={(reasonId) => roomManageApi.ban(sheet.roomId, target.userId, { reasonId })}
    >
      <MemberLine {...target} tint={tint} />
    </ReasonSheet>
  )
}

export function RemoveMemberConfirm(props: SanctionProps & { onBanInstead: () => void }) {
  const { roomId, target, tint, open, onClose, onBanInstead } = props
  const { t } = useTranslation('rooms')
  const { busy, write } = useStaffWrite(roomId)
  return (
    <ConfirmSheet
      open={open}
      onOpenChange={onClose}
      title={t('manage.remove.title')}
      description={t('manage.remove.body')}
      confirmLabel={t('manage.remove.cta')}
      cancelLabel={t('manage.cancel')}
      busy={busy}
      onConfirm={() =>
        write(() => roomManageApi.remove(roomId, target.userId), {
          says: t('manage.remove.toast'),
          onDone: onClose,
        })
      }
    >
      <MemberLine {...target} tint={tint} />
      <AppButton variant="text" block disabled={busy} onClick={onBanInstead}>
        {t('manage.remove.banInstead')}
      </AppButton>
    </ConfirmSheet>
  )
}
