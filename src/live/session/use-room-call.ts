import { useEffect, useMemo } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { useAuthStore } from '#core/session/page-session.ts'
import { useChatConnectionStore } from '#realtime/sockets/page-sockets.ts'
import { useLatest } from '#ui/use-latest.ts'
import type { ConferenceState } from '../conference.ts'
import { useConferenceStore } from '../conference-store.ts'
import { preloadSfuLibrary } from '../sfu/library.ts'
import { fetchRelay } from '../sfu/page-sfu.ts'
import type { Binding } from './engine.ts'
import type { SessionClaim } from './owner.ts'
import { engine } from './page-engine.ts'
import { createRoomCall } from './room-call.ts'

interface RoomSocketOptions extends Partial<Omit<Binding, 'conversationId'>> {
  /** Null binds nothing, and releases what was bound. */
  conversationId: string | null
}

/** Binds the conversation socket to a room while a screen shows it. */
export function useRoomSocket({
  conversationId,
  chatType = 'direct',
  participants = [],
}: RoomSocketOptions) {
  const people = useLatest(participants)
  useEffect(() => {
    if (!conversationId) return
    return engine.bind({ conversationId, chatType, participants: people.current })
  }, [conversationId, chatType, people])

  return useChatConnectionStore(
    useShallow(({ connectionState, reconnectAttempt, error, isConnected }) => ({
      connectionState,
      reconnectAttempt,
      error,
      isConnected,
    })),
  )
}

const valuesOf = (state: ConferenceState) => ({
  connectionState: state.connectionState,
  error: state.error,
  isDisplaced: state.isDisplaced,
  participants: state.participants,
  localStream: state.localStream,
  remoteStreams: state.remoteStreams,
  remoteStreamsKey: state.remoteStreamsKey,
  isMuted: state.isMuted,
  isVideoOff: state.isVideoOff,
  handRaised: state.handRaised,
  isMediaInitialized: state.isMediaInitialized,
  isScreenSharing: state.isScreenSharing,
  roomTerminated: state.roomTerminated,
  selfBlocked: state.selfBlocked,
})

interface RoomCallOptions {
  conversationId: string
  autoJoin?: boolean
  owner: SessionClaim
}

/** A session in the room that `useRoomSocket` has bound, until the screen goes. */
export function useRoomCall({ conversationId, autoJoin = true, owner }: RoomCallOptions) {
  const isSignedIn = useAuthStore((auth) => auth.userId !== null)
  const latestOwner = useLatest(owner)
  const { actions, ownOf } = useMemo(
    () => createRoomCall(engine, conversationId, () => latestOwner.current),
    [conversationId, latestOwner],
  )

  useEffect(() => {
    if (autoJoin && isSignedIn) {
      preloadSfuLibrary()
      if (latestOwner.current.kind !== 'call') void fetchRelay()
      void actions.joinRoom()
    }
    return actions.leaveRoom
  }, [actions, autoJoin, isSignedIn, latestOwner])

  const values = useConferenceStore(useShallow((state) => valuesOf(ownOf(state))))
  return { ...values, ...actions }
}
