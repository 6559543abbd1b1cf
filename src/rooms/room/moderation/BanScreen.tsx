import { Ban } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { roomsErrorOf } from '#core/records/room.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { toast } from '#ui/toast.ts'
import type { BanAppeal } from '../../api/records.ts'
import { roomsApi } from '../../api/rooms-api.ts'
import { useRoomText } from '../../manage/RoomManageUiParts.tsx'
import {
  appealWaitText,
  canRequestReview,
  isAppealRefusal,
  retryAfterSecondsOf,
} from '../../rules/denials.ts'
import { appeals } from './appeals.ts'

interface BanScreenProps {
  roomId: string
  appeal: BanAppeal | null
  readMeAgain: () => unknown
  onBack: () => void
}

/** Stands in place of a room for whom it has banned. */
export function BanScreen({ onBack, ...props }: BanScreenProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'modstate' })
  return (
    <div className="flex min-h-0 flex-1 overflow-y-auto">
      <div className="m-auto flex w-full max-w-[26rem] flex-col gap-4 px-6 py-8 text-center">
        <RowTile tone="error" className="size-14 self-center rounded-card [&_svg]:size-[1.625rem]">
          <Ban />
        </RowTile>
        <h1 ref={useArrivalFocus()} tabIndex={-1} className="qu-display outline-none">
          {t('bannedTitle')}
        </h1>
        <p className="text-text-secondary">{t('bannedBody')}</p>
        <Appeal {...props} />
        <AppButton variant="text" onClick={onBack}>
          {t('backToRooms')}
        </AppButton>
      </div>
    </div>
  )
}

interface Refusal {
  code: string | undefined
  waitSeconds: number | null
}

function Appeal({ roomId, appeal, readMeAgain }: Omit<BanScreenProps, 'onBack'>) {
  const { t, stamp } = useRoomText()
  const written = appeals.useForm(roomId)
  const { note } = written
  const [step, setStep] = useState<'offered' | 'writing' | 'sending' | 'sent'>(
    note ? 'writing' : 'offered',
  )
  const [refusal, setRefusal] = useState<Refusal | null>(null)
  const isWaiting = !canRequestReview(appeal)
  const isFiled = isWaiting || appeal?.state === 'rejected'
  // Also one whose answer was lost must not be offered again after the next ban.
  useEffect(() => (isFiled ? appeals.discard(roomId) : undefined), [isFiled, roomId])

  async function send(): Promise<void> {
    setStep('sending')
    try {
      await roomsApi.banAppeal(roomId, note)
      appeals.discard(roomId, written)
      setStep('sent')
    } catch (error) {
      const { code } = roomsErrorOf(error)
      if (isAppealRefusal(code)) setRefusal({ code, waitSeconds: retryAfterSecondsOf(error) })
      else toast.error(t('errors.generic'))
      setStep('writing')
    }
    // After a failure too: only the answer may have been lost.
    readMeAgain()
  }

  if (appeal && isWaiting) {
    return (
      <Outcome title={t('modstate.appeal.waitingTitle')}>
        <p>{t('modstate.appeal.waitingBody')}</p>
        <p>{t('modstate.appeal.waitingSince', { date: stamp(appeal.createdAt) })}</p>
      </Outcome>
    )
  }
  if (appeal?.state === 'rejected') return <Rejection {...appeal} />
  if (refusal) return <RefusalCard {...refusal} />
  if (step === 'sent') {
    return (
      <Outcome title={t('modstate.appealDoneTitle')}>
        <p>{t('modstate.appealDoneBody')}</p>
      </Outcome>
    )
  }
  if (step === 'offered') {
    return (
      <div className="space-y-2">
        <AppButton size="lg" block onClick={() => setStep('writing')}>
          {t('modstate.bannedReview')}
        </AppButton>
        <p className="text-small text-text-muted">{t('modstate.bannedReviewSub')}</p>
      </div>
    )
  }
  return (
    <div className="space-y-3 text-start">
      <p className="text-small text-text-secondary">{t('modstate.appealSub')}</p>
      <Textarea
        autoFocus
        rows={3}
        dir={note ? 'auto' : undefined}
        value={note}
        placeholder={t('modstate.appealPlaceholder')}
        aria-label={t('modstate.appealPlaceholder')}
        onChange={(event) => appeals.change(roomId, { note: event.target.value })}
      />
      <AppButton
        variant="primary"
        size="lg"
        block
        busy={step === 'sending'}
        onClick={() => void send()}
      >
        {t('modstate.appealSubmit')}
      </AppButton>
    </div>
  )
}

function Rejection({ decidedAt, decisionNote }: BanAppeal) {
  const { t, stamp } = useRoomText()
  return (
    <Outcome title={t('modstate.appeal.rejectedTitle')}>
      <p>{t('modstate.appeal.rejectedBody')}</p>
      {decidedAt && <p>{t('modstate.appeal.rejectedOn', { date: stamp(decidedAt) })}</p>}
      {decisionNote && (
        <div className="mt-2 border-t border-hairline pt-3">
          <p className="font-semibold">{t('modstate.appeal.rejectedNote')}</p>
          <p dir="auto" className="whitespace-pre-line text-text [overflow-wrap:anywhere]">
            {decisionNote}
          </p>
        </div>
      )}
    </Outcome>
  )
}

function RefusalCard({ code, waitSeconds }: Refusal) {
  const { t, digits } = useRoomText()
  const { unit, value } = appealWaitText(waitSeconds)
  const wait = unit === 'hours' ? 'blockedCooldownHours' : 'blockedCooldownMinutes'
  return (
    <Outcome>
      {code === 'APPEAL_PENDING' && t('modstate.appeal.blockedPending')}
      {code === 'APPEAL_LIMIT' && t('modstate.appeal.blockedLimit')}
      {code === 'APPEAL_COOLDOWN' &&
        t(`modstate.appeal.${wait}`, { count: value, replace: { count: digits(value) } })}
    </Outcome>
  )
}

function Outcome({ title, children }: { title?: string; children: ReactNode }) {
  return (
    <Card role="status" className="flex flex-col gap-1 text-start text-small text-text-secondary">
      {title && <h2 className="text-body font-bold text-heading">{title}</h2>}
      {children}
    </Card>
  )
}
