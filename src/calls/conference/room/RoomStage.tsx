/*
 * Shows a room's conference and its chat under a loading overlay, and decides when leaving has to
 * ask first. The call from useRoomCall drives it: its connection state feeds the overlay, the
 * failure notice and the effects that copy the room's record into the shared conference store.
 * Until the call reports participants, the people are derived from the record. The participants
 * also give the user's own role, which the header and the question for the last host depend on.
 * The chat receives the same people, but only after a pause.
 */
import { startTransition, useEffect, useMemo, useState } from 'react'
import { ChatPane } from '#chat/screens.ts'
import { useWasUnlocked } from '#core/lock/use-was-unlocked.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { ConferenceParticipant } from '#live/conference.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { userProfileService } from '#live/profiles.ts'
import { useRoomCall, useRoomSocket } from '#live/session/use-room-call.ts'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#ui/overlays/AlertDialog.tsx'
import { useLatest } from '#ui/use-latest.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { Conference, isReady, JoinFailure, useRoomEnd } from '../Conference.tsx'
import { useModeration } from '../people/admin-actions.ts'
import { isLeader, type SelfRole } from '../people/roles.ts'
import type { RoomCall } from '../stage/Stage.tsx'
import { useConferenceTexts } from '../texts.ts'
import { RoomHeader } from './RoomHeader.tsx'
import { RoomJoinLoader } from './RoomJoinLoader.tsx'
import { type ConferenceRoom, deriveRoomParticipants, roleIn } from './record.ts'
import { forgetRooms, useDeactivation } from './rooms-list.ts'

/** As long as the overlay takes to fade. */
const FADE_MS = 350
/**
 * How long the list of people must stay the same before the chat takes it over.
 */
const QUIET_MS = 1000

/**
 * Taken once and used for its actions alone. Values that can change are read through
 * useConferenceStore with a selector, so that a change draws the component again.
 */
const store = useConferenceStore.getState()

/**
 * Someone without a cached profile goes by the user id and has no avatar, so there is a name to
 * show in either case.
 */
function known(userId: string) {
  const profile = userProfileService.getCachedProfile(userId)
  return { name: profile?.name ?? userId, avatar: profile?.avatarUrl }
}

/** The running conference of a room, under an overlay until sound can flow for the first time. */
export function RoomStage({ room, onLeaveRoom }: { room: ConferenceRoom; onLeaveRoom(): void }) {
  const { t } = useConferenceTexts()
  const conversationId = room.id
  const selfId = useAuthStore((auth) => auth.userId) ?? ''
  const leaders = [...room.hosts, ...room.coHosts]
  const socket = useRoomSocket({ conversationId, chatType: 'room', participants: leaders })
  const owner = { kind: 'conference', id: conversationId, onEnd: onLeaveRoom } as const
  const call = useRoomCall({ conversationId, owner, autoJoin: useWasUnlocked() })
  const { participants, connectionState } = call
  useRoomRecord(room, call, selfId)
  // The memo is needed for more than speed: useRoomChat starts its wait again whenever it gets a
  // new array, so deriving the people on each render would put off the chat's update again and
  // again.
  const people = useMemo(
    () => (participants.length > 0 ? participants : deriveRoomParticipants(room, known)),
    [participants, room],
  )
  // Read from the call's participants and not from `people`: standing as host in the record alone
  // does not make the user a host here.
  const role = useRoomSelfRole(participants)
  const moderation = useModeration(conversationId)
  const videoLayout = useConferenceStore((state) => state.videoLayout)
  const isFullscreen = useConferenceStore((state) => state.fullscreenParticipantId !== null)
  const allowRaisedHands = useConferenceStore((state) => state.allowRaisedHands)
  const coverUrl = useAssetUrl(room.coverImage)
  const overlay = useOverlay(isReady(call))
  // The input may take the focus from the moment the fade begins, which is also when the
  // conference below stops being inert.
  const chat = useRoomChat(conversationId, people, overlay !== 'shown')
  const [isAsking, setAsking] = useState(false)
  // No `onDone` is passed, because leaveAndDeactivate leaves the screen itself without waiting for
  // the answer.
  const { deactivate } = useDeactivation(conversationId)

  useRoomEnd(call, t('conference.toasts.hostEnded'), onLeaveRoom)

  // The session ends when this screen goes, not before: a quick step back would find a dead stage.
  function leaveOrAsk(): void {
    // Blocked hosts do not count. With two hosts of whom one is blocked, one is left, and a host
    // who leaves is asked first; with two who are not blocked, leaving happens at once.
    const hosts = participants.filter((it) => it.role === 'host' && !it.isBlocked)
    // Who is there is known only from inside.
    if (isReady(call) && role.isHost && hosts.length === 1) setAsking(true)
    else onLeaveRoom()
  }

  // The request is not awaited, so the screen goes at once and the outcome is told by the toasts
  // of useDeactivation.
  function leaveAndDeactivate(): void {
    call.leaveRoom()
    void deactivate()
    onLeaveRoom()
  }

  // Leaving goes through leaveOrAsk, while going back never asks. The count is that of `people`,
  // so it covers the record's hosts and co-hosts until participants arrive.
  const header = (
    <RoomHeader
      {...{ room, videoLayout }}
      participantCount={people.length}
      showLayoutControls={!isFullscreen}
      onLayoutChange={store.setVideoLayout}
      onLeaveRoom={leaveOrAsk}
      onBack={onLeaveRoom}
      isHost={role.isHost}
    />
  )
  // A failure takes the place of the overlay and also lifts `inert`, since its buttons could not
  // be pressed otherwise.
  const notice = connectionState === 'error' && (
    <JoinFailure
      call={call}
      title={t('conference.stage.failedConnect')}
      leaveLabel={t('conference.leaveRoom')}
      onLeave={onLeaveRoom}
    />
  )
  // The socket comes before the call in what the loader says: while the socket is reconnecting, it
  // shows 'connecting' even if the call is already at 'initializing_media'.
  const isConnecting = ['connecting', 'reconnecting'].includes(socket.connectionState)
  const step = connectionState === 'initializing_media' ? connectionState : 'joining'

  return (
    <>
      <div inert={overlay === 'shown' && !notice} className="size-full min-h-0">
        <Conference
          {...{ conversationId, call, people, role, moderation, header, notice, chat }}
          {...{ allowRaisedHands, coverUrl }}
          hint={t('conference.stage.goLiveHint')}
          offersFullscreen
        />
      </div>
      {overlay !== 'gone' && !notice && (
        <RoomJoinLoader
          status={isConnecting ? 'connecting' : step}
          roomName={room.name}
          isOver={overlay === 'fading'}
          onLeave={onLeaveRoom}
        />
      )}
      <AlertDialog open={isAsking} onOpenChange={setAsking}>
        <LastHostQuestion onLeave={onLeaveRoom} onDeactivate={leaveAndDeactivate} />
      </AlertDialog>
    </>
  )
}

/**
 * Until the user's own entry is among the participants, the role is undefined and isHost is false.
 * Managing and speaking both hang on isLeader, so the two flags are equal here.
 */
function useRoomSelfRole(participants: readonly ConferenceParticipant[]): SelfRole {
  const selfId = useAuthStore((auth) => auth.userId)
  const role = participants.find(({ userId }) => userId === selfId)?.role
  return { isHost: role === 'host', canManage: isLeader(role), canSpeak: isLeader(role) }
}

/** Gives a session what the room's record knows. Until it has begun, the store may be another's. */
function useRoomRecord(room: ConferenceRoom, { connectionState }: RoomCall, selfId: string): void {
  // Read through a ref so that a record that is fetched again during the join does not run the
  // effect again and write its older roles over what the store has learned since.
  const latestRoom = useLatest(room)
  const isJoining = connectionState === 'joining'
  useEffect(() => {
    if (!isJoining) return
    const record = latestRoom.current
    store.setHostUserIds(record.hosts)
    store.setCoHostUserIds(record.coHosts)
    // Whoever is in neither list enters as 'listener'.
    store.addOrUpdateParticipant(selfId, { ...known(selfId), role: roleIn(record, selfId) })
  }, [isJoining, selfId, latestRoom])

  // Taken out as single values so that the effect below follows them and not the room object: a
  // new record with the same settings writes nothing.
  const { allowRaiseHand, allowComment: allowComments, isPrivate: membersOnly } = room
  const hasBegun = connectionState !== 'idle'
  // biome-ignore lint/correctness/useExhaustiveDependencies: another try begins with an empty store.
  useEffect(() => {
    if (!hasBegun) return
    store.setRoomSettings({ allowRaisedHands: allowRaiseHand, allowComments, membersOnly })
  }, [hasBegun, isJoining, allowRaiseHand, allowComments, membersOnly])

  // What a host changed while this device was outside is told to nobody.
  const isInside = connectionState === 'media_ready'
  // Runs each time the state comes back to 'media_ready', so a rejoin makes the lists stale as
  // well.
  useEffect(() => {
    if (isInside) void forgetRooms()
  }, [isInside])
}

/**
 * Goes one way only, from 'shown' over 'fading' to 'gone'. A room that stops being ready later
 * does not bring the overlay back.
 */
function useOverlay(isRoomReady: boolean) {
  const [overlay, setOverlay] = useState<'shown' | 'fading' | 'gone'>('shown')
  // Set while rendering, so React renders again before it shows the old state. The check for
  // 'shown' keeps this from looping.
  if (isRoomReady && overlay === 'shown') setOverlay('fading')
  useEffect(() => {
    if (overlay !== 'fading') return
    const timer = setTimeout(() => setOverlay('gone'), FADE_MS)
    return () => clearTimeout(timer)
  }, [overlay])
  return overlay
}

/** The chat follows who comes and goes once the door is quiet: each change draws all its messages. */
function useRoomChat(
  conversationId: string,
  present: readonly ConferenceParticipant[],
  isUncovered: boolean,
) {
  const comments = useConferenceStore((state) => state.allowComments)
  const [people, setPeople] = useState(present)
  useEffect(() => {
    // Each new list cancels the timer of the one before: changes at 0 and 600 ms give one update,
    // at 1600 ms. As a transition, that update gives way to more urgent ones, such as typing.
    const timer = setTimeout(() => startTransition(() => setPeople(present)), QUIET_MS)
    return () => clearTimeout(timer)
  }, [present])
  // Returning the same element lets React skip the chat when RoomStage renders for other reasons.
  return useMemo(
    () => (
      <ChatPane
        conversationId={conversationId}
        chatType="room"
        participants={people.map(({ userId }) => userId)}
        people={people.map(({ userId, name, avatar }) => ({ userId, name, avatarUrl: avatar }))}
        features={{ comments }}
        embedded
        autoFocusInput={isUncovered}
      />
    ),
    [conversationId, people, comments, isUncovered],
  )
}

/**
 * Both actions leave the screen, but only the second one also ends the room.
 */
function LastHostQuestion({ onLeave, onDeactivate }: { onLeave(): void; onDeactivate(): void }) {
  const { t, common } = useConferenceTexts()
  return (
    <AlertDialogContent>
      <AlertDialogHeader>
        <AlertDialogTitle>{t('roomSettings.deactivateTitle')}</AlertDialogTitle>
        <AlertDialogDescription>{t('roomSettings.deactivateDescription')}</AlertDialogDescription>
      </AlertDialogHeader>
      <div className="flex flex-col gap-2">
        <AlertDialogAction onClick={onLeave}>{t('conference.onlyLeave')}</AlertDialogAction>
        <AlertDialogAction variant="danger-outline" onClick={onDeactivate}>
          {t('roomSettings.deactivateConfirm')}
        </AlertDialogAction>
        <AlertDialogCancel variant="text">{common('actions.cancel')}</AlertDialogCancel>
      </div>
    </AlertDialogContent>
  )
}
