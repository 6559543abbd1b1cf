/*
 * Warns, pauses, bans or removes one member of a room. The first three collect a reason through
 * `useReasonForm` and give `ReasonSheet` a `write` that turns the chosen reason into a `send` and
 * a `find`; removal takes no reason and goes through `ConfirmDeed`. Pauses and bans are looked up
 * in the room's lists of them, while warnings and removals rely on `ownDeed`. Each sheet names its
 * record after the deed and the member, which keeps the writes about different members apart.
 */
import { useEffect, useMemo, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { reshapeInput } from '#ui/controls/reshape-input.ts'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { TextInput } from '#ui/controls/TextInput.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import type { RoomTint } from '../../rules/rooms.ts'
import { roomManageApi } from '../api.ts'
import { ChipChoice } from '../ChipChoice.tsx'
import { ownDeed } from '../deeds.ts'
import { MemberLine, useRoomText } from '../RoomManageUiParts.tsx'
import { customPauseMinutes, RESTRICT_PRESETS, type RestrictUnit, typedAmount } from '../tables.ts'
import { ConfirmDeed } from './ConfirmDeed.tsx'
import { ReasonSheet } from './ReasonSheet.tsx'
import { useReasonForm } from './use-reason-form.ts'

/** The sheets of this file are open for as long as they are drawn. */
interface SanctionProps {
  roomId: string
  target: { userId: string; name: string; role: string | null }
  tint: RoomTint
  onClose: () => void
}

export function WarnSheet({ roomId, target, tint, onClose }: SanctionProps) {
  const { t } = useTranslation('rooms')
  const deed = { action: 'room.member.warn', targetUid: target.userId } as const
  // Holds the check that `pointOutDouble` runs once the warning is saved. It answers false until
  // `known` below has put a real check in its place; a ref will do, since changing it needs no new
  // drawing.
  const wasStoredTwice = useRef(async () => false)

  /** Tells of a second warning: the browser may have sent the first again by itself, and both were taken. */
  async function pointOutDouble(): Promise<void> {
    // Taken before the wait, because the session may change while the check runs, and the toast
    // names a member and must not appear to somebody else. A failed check counts as no double.
    const isSamePerson = samePersonCheck()
    const isDouble = await wasStoredTwice.current().catch(() => false)
    if (!isDouble || !isSamePerson()) return
    toast.warning(t('manage.warn.twice', { name: isolated(target.name) }), {
      duration: Number.POSITIVE_INFINITY,
    })
  }

  const form = useReasonForm(
    roomId,
    `warnings ${target.userId}`,
    deed.action,
    { note: '' },
    { about: target.name, onDone: onClose, onSaved: () => void pointOutDouble() },
  )
  const typed = form.words.note
  // A note of blanks alone becomes `undefined`: it is left out of the warning and does not count
  // as work to hold the page for. The field keeps the untrimmed text, or a space typed between two
  // words would vanish at once.
  const note = typed.trim() || undefined
  const isWriting = note !== undefined
  // Depends on the boolean and not on the text, so the page is held once when writing starts and
  // not anew at each key press. What `holdPage` returns is the effect's cleanup.
  useEffect(() => (isWriting ? holdPage() : undefined), [isWriting])
  return (
    <ReasonSheet
      form={form}
      onClose={onClose}
      holdsWork={isWriting}
      texts={{
        title: t('manage.warn.title'),
        description: t('manage.warn.sub'),
        cta: t('manage.warn.cta'),
        toast: t('manage.warn.toast'),
      }}
      write={(reasonId) => {
        const { known, find } = ownDeed(roomId, { ...deed, reasonId })
        return {
          second: 'harm',
          // Wraps the `known` of `ownDeed` to keep its result, so that the check for a double
          // starts from the same point as the write itself. `beyond: 1` leaves room for the one
          // warning that was meant.
          async known() {
            const last = await known()
            wasStoredTwice.current = () => find({ known: last, beyond: 1 })
            return last
          },
          send: () => roomManageApi.warn(roomId, target.userId, { reasonId, note }),
          find,
          unsure: t('manage.warn.unsure'),
        }
      }}
      below={
        <Textarea
          rows={2}
          aria-label={t('manage.warn.notePlaceholder')}
          placeholder={t('manage.warn.notePlaceholder')}
          value={typed}
          readOnly={form.isStill}
          onChange={(event) => form.change({ note: event.target.value })}
        />
      }
    >
      <MemberLine {...target} tint={tint} />
    </ReasonSheet>
  )
}

interface PauseLength {
  /** Null for a length of one's own. */
  preset: number | null
  amount: string
  unit: RestrictUnit
}

/**
 * Amount and unit are already filled in behind the preset: choosing a custom length starts at 1
 * hour, the same 60 minutes as the first preset.
 */
const FIRST_LENGTH: PauseLength = {
  preset: RESTRICT_PRESETS[0].minutes,
  amount: '1',
  unit: 'hours',
}

export function RestrictSheet({ roomId, target, tint, onClose }: SanctionProps) {
  const { t, stamp } = useRoomText()
  const form = useReasonForm(
    roomId,
    `pause ${target.userId}`,
    'room.member.restrict',
    FIRST_LENGTH,
    { about: target.name, onDone: onClose },
  )
  const { preset, amount, unit } = form.words
  // A preset wins; null means the typed length. `'30'` days gives 43,200 and is just allowed,
  // while `'5'` minutes, or an empty field, which counts as 0, gives null. With null there is no
  // `write`, and no end is shown.
  const minutes = preset ?? customPauseMinutes(amount, unit)
  // Worked out again only when the length changes, so the previewed time does not move with each
  // drawing. `pauseWrite` reads the clock anew, since the sheet may have been open for a while.
  const end = useMemo(() => minutes && Date.now() + minutes * 60_000, [minutes])

  function pauseWrite(minutes: number, reasonId: string) {
    const length = minutes * 60_000
    const end = Date.now() + length
    return {
      send: () => roomManageApi.restrict(roomId, target.userId, { minutes, reasonId }),
      // Member and reason must match, and the end must lie within half the length of the expected
      // one. For 60 minutes that is less than 30 minutes off: an 8-hour pause ends 420 minutes
      // later and does not match. An unreadable `until` gives NaN, which fails the comparison.
      find: async () =>
        (await roomManageApi.restricted(roomId)).some(
          (one) =>
            one.userId === target.userId &&
            one.reasonId === reasonId &&
            // A clock may be wrong, and the lengths to choose from are further apart than this.
            Math.abs(Date.parse(one.until) - end) < length / 2,
        ),
    }
  }
  return (
    <ReasonSheet
      form={form}
      onClose={onClose}
      holdsWork={amount !== FIRST_LENGTH.amount}
      texts={{
        title: t('manage.restrict.title'),
        description: t('manage.restrict.sub'),
        cta: t('manage.restrict.cta'),
        toast: t('manage.restrict.toast'),
      }}
      write={minutes === null ? null : (reasonId) => pauseWrite(minutes, reasonId)}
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
        busy={form.isStill}
        onChoose={(preset) => form.change({ preset })}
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
              readOnly={form.isStill}
              onChange={(event) => form.change({ amount: reshapeInput(event.target, typedAmount) })}
            />
            <ChipChoice<RestrictUnit>
              label={t('manage.restrict.unit')}
              choices={[
                { value: 'minutes', label: t('manage.restrict.unitMinutes') },
                { value: 'hours', label: t('manage.restrict.unitHours') },
                { value: 'days', label: t('manage.restrict.unitDays') },
              ]}
              chosen={unit}
              busy={form.isStill}
              onChoose={(unit) => form.change({ unit })}
            />
          </div>
          <MutedText>{t('manage.restrict.bounds')}</MutedText>
        </div>
      )}
    </ReasonSheet>
  )
}

export function BanSheet({ roomId, target, tint, onClose }: SanctionProps) {
  const { t } = useTranslation('rooms')
  const form = useReasonForm(
    roomId,
    `ban ${target.userId}`,
    'room.member.ban',
    {},
    { about: target.name, onDone: onClose },
  )
  return (
    <ReasonSheet
      form={form}
      onClose={onClose}
      danger
      texts={{
        title: t('manage.ban.title'),
        description: t('manage.ban.body'),
        cta: t('manage.ban.cta'),
        toast: t('manage.ban.toast'),
      }}
      write={(reasonId) => ({
        send: () => roomManageApi.ban(roomId, target.userId, { reasonId }),
        // The reason must match too, or a ban of the same member for another reason would be taken
        // for this one.
        find: async () =>
          (await roomManageApi.banned(roomId)).some(
            (one) => one.userId === target.userId && one.reasonId === reasonId,
          ),
      })}
    >
      <MemberLine {...target} tint={tint} />
    </ReasonSheet>
  )
}

/**
 * `onBanInstead` sends no removal and leaves it to the parent to show the ban sheet. Its button is
 * disabled while a removal is under way, so that the two are not started together.
 */
export function RemoveMemberConfirm(props: SanctionProps & { onBanInstead: () => void }) {
  const { roomId, target, tint, onClose, onBanInstead } = props
  const { t } = useTranslation('rooms')
  const deed = { action: 'room.member.remove', targetUid: target.userId } as const
  return (
    <ConfirmDeed
      roomId={roomId}
      record={`removal ${target.userId}`}
      about={target.name}
      deed={{
        ...ownDeed(roomId, deed),
        carries: 'remove',
        // Who was removed may join again: each removal is a deed of its own.
        second: 'double',
        done: t('manage.remove.toast'),
        send: () => roomManageApi.remove(roomId, target.userId),
      }}
      texts={{
        title: t('manage.remove.title'),
        body: t('manage.remove.body'),
        cta: t('manage.remove.cta'),
      }}
      onClose={onClose}
    >
      {(busy) => (
        <>
          <MemberLine {...target} tint={tint} />
          <AppButton variant="text" block disabled={busy} onClick={onBanInstead}>
            {t('manage.remove.banInstead')}
          </AppButton>
        </>
      )}
    </ConfirmDeed>
  )
}
