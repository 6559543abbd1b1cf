import { Video } from 'lucide-react'
import { type ComponentType, type PropsWithChildren, useEffect, useState } from 'react'
import { useNavigate, useParams } from 'react-router'
import { userProfileService } from '#live/profiles.ts'
import { useConversationList } from '#realtime/conversations/conversation-list.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ScreenShape } from '#ui/screen/LazyScreen.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { useConferenceTexts } from '../texts.ts'
import { RoomStage } from './RoomStage.tsx'
import { useListedRoom } from './rooms-list.ts'

interface LegacyRoomRouteProps {
  /** Leads on to a room that is no conference. Asked beside the list of those: neither waits for the other. */
  Gate: ComponentType<PropsWithChildren<{ beside: ReturnType<typeof useListedRoom> }>>
}

/** The conference room that the page's address names. */
export function LegacyRoomRoute({ Gate }: LegacyRoomRouteProps) {
  const { roomId = '' } = useParams()
  const navigate = useNavigate()
  return (
    <div className="relative isolate flex size-full min-h-0 flex-col justify-center">
      <KnownNames />
      <RoomPage key={roomId} roomId={roomId} Gate={Gate} onLeaveRoom={() => void navigate('/')} />
    </div>
  )
}

/** Learns names from the list of chats. In the page itself, every message anywhere would draw that again. */
function KnownNames() {
  const conversations = useConversationList().data?.conversations
  useEffect(() => {
    for (const { participants } of conversations ?? []) userProfileService.learnFrom(participants)
  }, [conversations])
  return null
}

interface RoomPageProps extends LegacyRoomRouteProps {
  roomId: string
  onLeaveRoom(): void
}

function RoomPage({ roomId, Gate, onLeaveRoom }: RoomPageProps) {
  const { t, common } = useConferenceTexts()
  const list = useListedRoom(roomId)
  const { data, isFetching, refetch } = list
  // No later reading of the list ends a conference that is running.
  const [room, setRoom] = useState(data)
  if (data && data !== room) setRoom(data)

  if (room) return <RoomStage room={room} onLeaveRoom={onLeaveRoom} />
  return (
    <div className="flex flex-col">
      <Gate beside={list}>
        {isFetching ? (
          <ScreenShape />
        ) : data === null ? (
          <EmptyState
            isPage
            icon={<Video />}
            title={common('roomState.notFound')}
            body={t('conference.roomMissing')}
          />
        ) : (
          <LoadFailedPanel onRetry={() => void refetch()} />
        )}
      </Gate>
      <AppButton variant="text" className="self-center" onClick={onLeaveRoom}>
        {t('window.backToChats')}
      </AppButton>
    </div>
  )
}
