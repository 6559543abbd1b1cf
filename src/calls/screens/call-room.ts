import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useCallStore } from '#core/live/call-store.ts'
import { type ActiveCallSession, isGroupCall } from '#core/records/call.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useReconnectWatchdog } from '#live/session/reconnect-watchdog.ts'
import { useRoomCall, useRoomSocket } from '#live/session/use-room-call.ts'
import { invitedPeople, isUnanswered } from '../records.ts'
import { calls } from '../signalling/page-calls.ts'
import { useSpeakingLevels } from '../widgets/speaking-levels.ts'
import { useCallMedia } from './call-media.ts'
import { useIsCallInView } from './in-view.ts'

/** Whoever loses the network for a moment, or changes their device, is soon back. */
const ALONE_AFTER_MS = 10_000

/** A call's stay in its room, for as long as its screen is drawn. */
export function useCallRoom(session: ActiveCallSession) {
  const { call, connectedAt, isAlone } = session
  const { t } = useTranslation('calls')
  const me = useAuthStore((auth) => auth.userId) ?? ''
  const isShown = useCallStore((store) => store.sessionView === 'full')
  const conversationType = isGroupCall(call) ? 'group' : 'direct'
  useRoomSocket({
    conversationId: call.roomId,
    chatType: call.roomId === call.conversationId ? conversationType : 'room',
    participants: invitedPeople(call),
  })
  const room = useRoomCall({
    conversationId: call.roomId,
    owner: { kind: 'call', id: call.callId },
  })
  const { localStream, remoteStreams, isDisplaced } = room
  const { notice, start, rejoin, ...devices } = useCallMedia(room, call.kind === 'video')

  const others = room.participants.filter(({ userId }) => userId !== me)
  const hasCompany = others.length > 0
  useEffect(() => {
    if (hasCompany) useCallStore.getState().markSessionConnected()
  }, [hasCompany])
  useEffect(() => useCallStore.getState().setSessionDisplaced(isDisplaced), [isDisplaced])
  // The connection is watched not only while others are listed: without one, nobody may be.
  const health = useReconnectWatchdog({ active: connectedAt !== null, onLost: calls.endAsLost })

  // A slow first connection between two is no reason to mute anybody.
  const hasBegun = isGroupCall(call) ? !isUnanswered(session) : connectedAt !== null
  const isLeft = hasBegun && !hasCompany && room.connectionState === 'media_ready'
  useEffect(() => {
    if (!isLeft) return
    const { noteOnSession } = useCallStore.getState()
    const timer = setTimeout(() => noteOnSession({ isAlone: true }), ALONE_AFTER_MS)
    return () => {
      clearTimeout(timer)
      noteOnSession({ isAlone: false })
    }
  }, [isLeft])
  const { isMuted } = devices
  useEffect(() => useCallStore.getState().noteOnSession({ isMuted }), [isMuted])
  // Whoever comes back would at once hear somebody who has forgotten the call.
  const isForgotten = !useIsCallInView() && isAlone
  const { switchOff } = room
  useEffect(() => {
    if (isForgotten) switchOff()
  }, [isForgotten, switchOff])

  const voices = [
    { key: me, stream: localStream, muted: devices.isMuted },
    ...others.map((it) => ({
      key: it.userId,
      stream: remoteStreams.get(it.userId),
      muted: it.isMuted,
    })),
  ]
  const speaking = useSpeakingLevels(isShown ? voices : [])

  function problem(): { text: string; retry?: () => void } | null {
    if (room.connectionState === 'error') {
      return { text: room.error || t('session.errors.connectionProblem'), retry: rejoin }
    }
    const retry = notice === 'cameraFallback' ? undefined : () => void start()
    return notice && { text: t(`session.errors.${notice}`), retry }
  }

  return {
    ...devices,
    ...health,
    me,
    others,
    localStream,
    remoteStreams,
    isSpeaking: (userId: string) => speaking.get(userId) === true,
    problem: problem(),
  }
}

export type CallRoom = ReturnType<typeof useCallRoom>
