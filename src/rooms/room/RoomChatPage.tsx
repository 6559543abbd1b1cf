import { ChevronLeft } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate, useParams } from 'react-router'
import { KeptWords } from '#chat/screens.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { isRefusal } from '../api/requests.ts'
import { PaymentReturnSheet } from '../payment/PaymentReturnSheet.tsx'
import { roomPaths } from '../rules/addresses.ts'
import { roomFailureText } from '../rules/labels.ts'
import { MemberView } from './MemberView.tsx'
import { StrangerView } from './StrangerView.tsx'
import { useRoom } from './use-room.ts'
import { useRoomActions } from './use-room-actions.ts'
import '../texts.ts'

const BanScreen = lazyScreen(() => import('./moderation/BanScreen.tsx').then((m) => m.BanScreen))

/** One community room: its chat for a member, what it is about for everybody else. */
export function RoomChatPage() {
  const { roomId = '' } = useParams()
  return <Room key={roomId} roomId={roomId} />
}

function Room({ roomId }: { roomId: string }) {
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const reads = useRoom(roomId)
  const { preview, room, me } = reads
  const actions = useRoomActions(roomId, room, !preview.isPending)
  const toDirectory = () => void navigate(roomPaths.directory)
  const isReading = !room && preview.isPending && !preview.isPaused
  const isOut = me?.banned || (!preview.isPending && !room?.isMember)
  const title = <bdi aria-busy={isReading}>{room?.title ?? t('directory.title')}</bdi>
  useScreenHeader({ title, onBack: toDirectory })

  function screen() {
    if (me?.banned) {
      const { readMeAgain } = reads
      return <BanScreen {...{ roomId, readMeAgain }} appeal={me.appeal} onBack={toDirectory} />
    }
    if (room?.isMember) return <MemberView {...{ roomId, room, reads, actions }} />
    if (room) return <StrangerView {...{ roomId, room, actions }} />
    if (isReading) return <RoomNotice text={t('room.loading')} />
    return (
      <RoomNotice
        text={roomFailureText(preview.error, t, t('room.unavailable'))}
        onBack={toDirectory}
        onRetry={isRefusal(preview.error) ? undefined : () => void preview.refetch()}
      />
    )
  }
  return (
    <main className="mx-auto flex size-full max-w-[47.5rem] flex-col border-hairline medium:border-x">
      {screen()}
      {isOut && (
        <div className="flex-none border-t border-hairline px-gutter pb-[calc(var(--qu-safe-bottom)+0.5rem)] pt-2 empty:hidden">
          <KeptWords conversationId={roomId} hidden="all" />
        </div>
      )}
      <PaymentReturnSheet payment={actions.payment} />
    </main>
  )
}

interface RoomNoticeProps {
  text: string
  onBack?: () => void
  onRetry?: () => void
}

function RoomNotice({ text, onBack, onRetry }: RoomNoticeProps) {
  const { t } = useTranslation(['rooms', 'common'])
  return (
    <div className="m-auto flex flex-col items-center gap-4 px-6 py-8 text-center">
      <h1 className="sr-only">
        <span aria-busy={!onBack}>{t('directory.title')}</span>
      </h1>
      <p role="status" className="max-w-[34ch] text-text-secondary">
        {text}
      </p>
      <div className="flex flex-wrap justify-center gap-3">
        {onBack && (
          <AppButton size="sm" onClick={onBack}>
            <ChevronLeft aria-hidden="true" size={18} className="rtl:-scale-x-100" />
            {t('room.allRooms')}
          </AppButton>
        )}
        {onRetry && (
          <AppButton size="sm" variant="brand" onClick={onRetry}>
            {t('common:loadFailed.retry')}
          </AppButton>
        )}
      </div>
    </div>
  )
}
