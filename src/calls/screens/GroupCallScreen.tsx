import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { ActiveCallSession, CallRecord } from '#core/records/call.ts'
import type { ConferenceParticipant } from '#live/conference.ts'
import { useConversationList } from '#realtime/conversations/conversation-list.ts'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { nameInCall } from '../call-names.ts'
import { invitedPeople, isUnanswered } from '../records.ts'
import { calls } from '../signalling/page-calls.ts'
import { callAvatarColours, SELF_AVATAR_COLOURS } from '../tables.ts'
import { EndKey } from '../widgets/CallKey.tsx'
import { CallClock, CallProblem, CallTop, CameraKey, MicKey, PulsingDot } from './CallParts.tsx'
import { type CallRoom, useCallRoom } from './call-room.ts'
import { type Tile, VideoTiles, VoiceTiles, WaitingList } from './GroupTiles.tsx'
import { type Answers, otherPeople } from './group-people.ts'

const isWaiting = (session: ActiveCallSession) =>
  session.role === 'callee' ? session.connectedAt === null : isUnanswered(session)

/** A call in a group, or any that rings more than one person. */
export function GroupCallScreen({ session }: { session: ActiveCallSession }) {
  const { call, connectedAt } = session
  const { t } = useTranslation('calls')
  const room = useCallRoom(session)
  const title = useConversationList().data?.conversations.find(
    ({ conversationId }) => conversationId === call.conversationId,
  )?.title
  const answers = useAnswers(call, room.others)
  const isVideo = call.kind === 'video'
  const Tiles = isVideo ? VideoTiles : VoiceTiles

  const self: Tile = {
    userId: room.me,
    name: t('session.you'),
    state: 'joined',
    colours: SELF_AVATAR_COLOURS,
    isSelf: true,
    isMuted: room.isMuted,
    isSpeaking: room.isSpeaking(room.me),
    picture: (!room.isCameraOff && room.localStream) || undefined,
  }
  const others = otherPeople(call, room.me, room.others, answers).map((person): Tile => {
    const stream = room.remoteStreams.get(person.userId)
    return {
      ...person,
      name: nameInCall(call.conversationId, person),
      colours: callAvatarColours(person.userId),
      isSelf: false,
      isSpeaking: room.isSpeaking(person.userId),
      picture: stream?.getVideoTracks().length ? stream : undefined,
    }
  })

  return (
    <>
      <CallTop canMinimize={connectedAt !== null}>
        <div className="max-w-full">
          <h2 className="flex justify-center text-lead font-bold">
            <bdi className="truncate">{title || t('session.groupCall')}</bdi>
          </h2>
          <GroupStatus session={session} room={room} />
        </div>
      </CallTop>
      <div
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it.
        tabIndex={0}
        className="flex min-h-0 flex-1 flex-col items-center overflow-y-auto px-gutter py-4 -outline-offset-2 sideways:py-2 [&>*]:my-auto"
      >
        {connectedAt === null ? (
          <WaitingList tiles={others} />
        ) : (
          <Tiles tiles={[self, ...others]} />
        )}
      </div>
      <div className="mx-auto w-full max-w-[26rem] px-gutter">
        <CallProblem problem={room.problem} />
      </div>
      <div className="flex justify-center gap-2 pb-[calc(var(--qu-safe-bottom)+1rem)] pt-4 sideways:pb-[calc(var(--qu-safe-bottom)+0.5rem)] sideways:pt-2">
        <MicKey room={room} />
        {isVideo && <CameraKey room={room} caption={t('session.camera')} />}
        <EndKey isCancel={isWaiting(session)} onClick={() => void calls.hangUp()} />
      </div>
    </>
  )
}

function GroupStatus({ session, room }: { session: ActiveCallSession; room: CallRoom }) {
  const { t } = useTranslation('calls')
  const { connectedAt, isAlone } = session
  let status: ReactNode = t(isWaiting(session) ? 'session.ringing' : 'session.connecting')
  if (connectedAt !== null) status = <CallClock since={connectedAt} />
  if (isAlone) status = t('session.waitingOthers')
  if (room.restored) status = t('status.restored')
  if (room.reconnecting) status = t('status.reconnecting')
  return (
    <div className="text-small leading-tight text-live-sub">
      <p className="flex items-center justify-center gap-2">
        {(room.reconnecting || connectedAt === null) && <PulsingDot />}
        {status}
      </p>
      <p role="status">{room.reconnecting && t('status.reconSub')}</p>
    </div>
  )
}

/** What has become of those who were rung. */
function useAnswers(call: CallRecord, present: readonly ConferenceParticipant[]): Answers {
  const [seen, setSeen] = useState<readonly string[]>([])
  const [hasRungOut, setRungOut] = useState(false)
  const { callId, expiresAt = '' } = call

  const { replies } = calls.useReplies()
  const who = (kind: 'declined' | 'unanswered') =>
    replies.filter((it) => it.callId === callId && it.kind === kind).map((it) => it.userId)
  const declined = who('declined')

  const newcomers = present.map(({ userId }) => userId).filter((id) => !seen.includes(id))
  if (newcomers.length > 0) setSeen([...seen, ...newcomers])

  // A page that was opened late has not heard when the ringing ended.
  useEffect(() => {
    const timeLeft = Date.parse(expiresAt) - serviceClock.now()
    if (Number.isNaN(timeLeft)) return
    const timer = setTimeout(() => setRungOut(true), timeLeft)
    return () => clearTimeout(timer)
  }, [expiresAt])
  const silent = hasRungOut ? invitedPeople(call).filter((id) => !declined.includes(id)) : []

  return { declined, gone: [...seen, ...who('unanswered'), ...silent] }
}
