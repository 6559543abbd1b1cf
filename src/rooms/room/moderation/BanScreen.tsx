import { Ban } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { roomsErrorOf } from '#core/records/room.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import type { BanAppeal } from '../../api/records.ts'
import { roomsApi } from '../../api/rooms-api.ts'
import { useRoomText } from '../../manage/RoomManageUiParts.tsx'
import {
  appealWaitText,
  canRequestReview,
  isAppealRefusal,
  retryAfterSecondsOf,
} from '../../rules/denials.ts'
import { useRoomWrite } from '../../use-room-write.ts'
import { appeals } from './appeals.ts'

interface BanScreenProps {
  roomId: string
  appeal: BanAppeal | null
  readMeAgain: () => unknown
  onBack: () => void
}

/** What somebody sees in place of a room that has banned them. */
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

function Appeal({ roomId, appeal, readMeAgain }: Omit<BanScreenProps, 'onBack'>) {
  const { t, stamp, digits } = useRoomText()
  const written = appeals.useForm(roomId)
  const { note } = written
  const [step, setStep] = useState<'offered' | 'writing' | 'sent'>(note ? 'writing' : 'offered')
  const { write, ...progress } = useRoomWrite<typeof written>(`room ${roomId} appeal`, {
    hasPlace: true,
    onSaved: ({ carries }) => appeals.discard(roomId, carries),
    holds: () => appeals.formOf(roomId),
    onDone: () => setStep('sent'),
  })
  const isRejected = appeal?.state === 'rejected'
  // No form is left for what was written, which must not return at the next ban.
  useEffect(() => (isRejected ? appeals.discard(roomId) : undefined), [isRejected, roomId])

  const createdAtOfLast = async () => (await roomsApi.me(roomId)).appeal?.createdAt

  function send(): void {
    void write({
      carries: written,
      second: 'double',
      isOnly: true,
      // Read anew: one from another device would pass for this one, and these words be lost.
      known: createdAtOfLast,
      send: () => roomsApi.banAppeal(roomId, note),
      async find({ known }) {
        const last = await createdAtOfLast()
        return last !== undefined && last !== known
      },
      failed: (failure) => refusalText(roomsErrorOf(failure).code, retryAfterSecondsOf(failure)),
      refresh: async () => readMeAgain(),
    })
  }

  function refusalText(code: string | undefined, waitSeconds: number | null): string {
    if (code === 'APPEAL_PENDING') return t('modstate.appeal.blockedPending')
    if (code === 'APPEAL_LIMIT') return t('modstate.appeal.blockedLimit')
    if (code !== 'APPEAL_COOLDOWN') return t('errors.generic')
    const { unit, value } = appealWaitText(waitSeconds)
    const wait = unit === 'hours' ? 'blockedCooldownHours' : 'blockedCooldownMinutes'
    return t(`modstate.appeal.${wait}`, { count: value, replace: { count: digits(value) } })
  }

  if (isRejected) return <Rejection {...appeal} />
  const waiting = appeal && !canRequestReview(appeal) && (
    <Outcome title={t('modstate.appeal.waitingTitle')}>
      <p>{t('modstate.appeal.waitingBody')}</p>
      <p>{t('modstate.appeal.waitingSince', { date: stamp(appeal.createdAt) })}</p>
    </Outcome>
  )
  // Words that were not sent with it stay.
  if (waiting && !note.trim()) return waiting
  if (!waiting) {
    if (progress.why === 'refused' && isAppealRefusal(roomsErrorOf(progress.failure).code)) {
      // The service takes no appeal now, and there is no use for the form.
      return <Outcome>{progress.problem}</Outcome>
    }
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
  }
  return (
    <div className="space-y-3 text-start">
      {waiting}
      <p className="text-small text-text-secondary">{t('modstate.appealSub')}</p>
      <Textarea
        autoFocus
        rows={3}
        value={note}
        readOnly={progress.isStill}
        placeholder={t('modstate.appealPlaceholder')}
        aria-label={t('modstate.appealPlaceholder')}
        onChange={(event) => {
          if (progress.hasFailed) progress.discard()
          appeals.change(roomId, { note: event.target.value })
        }}
      />
      <ProblemNotice isUnsure={progress.isUnsure}>{progress.problem}</ProblemNotice>
      <AppButton variant="primary" size="lg" block busy={progress.isBusy} onClick={send}>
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
          <WrittenText className="text-text">{decisionNote}</WrittenText>
        </div>
      )}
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
