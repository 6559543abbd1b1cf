import { VideoOff } from 'lucide-react'
import { type ReactNode, useEffect, useMemo } from 'react'
import { displayNameFor } from '#core/people/display-name.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { ConferenceParticipant } from '#live/conference.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import type { useRoomCall } from '#live/session/use-room-call.ts'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import type { Moderation, SelfRole } from '../people/roles.ts'
import { useConferenceTexts } from '../texts.ts'
import { type StageItem, StageLayout } from './StageLayout.tsx'
import { ParticipantTile, ScreenShareTile } from './Tiles.tsx'

export type RoomCall = ReturnType<typeof useRoomCall>

export interface StageProps {
  call: RoomCall
  people: readonly ConferenceParticipant[]
  role: SelfRole
  moderation: Moderation
  /** What whoever may speak can do while nobody sends anything. */
  hint: string
  offersFullscreen?: boolean
}

const { setFullscreenParticipantId } = useConferenceStore.getState()
const endFullscreen = () => setFullscreenParticipantId(null)

/** Whoever sends something, in the layout that the viewer has chosen. */
export function Stage({ call, people, role, moderation, hint, offersFullscreen }: StageProps) {
  const { t } = useConferenceTexts()
  const selfId = useAuthStore((auth) => auth.userId)
  const layout = useConferenceStore((state) => state.videoLayout)
  const sharerId = useConferenceStore((it) => (it.isScreenSharing ? selfId : it.screenShareUserId))
  const screen = useConferenceStore(
    (it) => it.screenShareStream ?? it.remoteScreenStreams.get(it.screenShareUserId ?? '') ?? null,
  )
  const { localStream, remoteStreams } = call
  const sending = people.filter(({ userId, isProducing }) =>
    userId === selfId ? localStream : isProducing && remoteStreams.has(userId),
  )
  const chosen = useFullscreen(sending)
  const onTiles = useMemo(() => {
    const { onPromoteToCoHost, onPromoteToHost, onMute, onUnmute, onBlock } = moderation
    return { onPromoteToCoHost, onPromoteToHost, onMute, onUnmute, onBlock }
  }, [moderation])

  const items = (chosen ? [chosen] : sending).map((person): StageItem => {
    const isSelf = person.userId === selfId
    const draw = (isMain: boolean) => (
      <ParticipantTile
        participant={person}
        isSelf={isSelf}
        localStream={isSelf ? localStream : null}
        isVideoOff={isSelf && call.isVideoOff}
        remoteStream={remoteStreams.get(person.userId)}
        fullscreen={isMain}
        isChosen={person === chosen}
        canManage={role.canManage}
        isHost={role.isHost}
        moderation={onTiles}
        onFullscreen={offersFullscreen ? setFullscreenParticipantId : undefined}
      />
    )
    return { key: person.userId, draw }
  })
  if (sharerId && !chosen) {
    const name = displayNameFor(people.find((it) => it.userId === sharerId) ?? { userId: sharerId })
    const draw = () => (
      <ScreenShareTile stream={screen} userName={name} isSelf={sharerId === selfId} />
    )
    items.unshift({ key: 'screen', draw })
  }

  if (items.length > 0) return <StageLayout layout={chosen ? 'spotlight' : layout} items={items} />
  return (
    <StageNotice
      icon={<VideoOff />}
      title={t('conference.stage.noOneSharing')}
      body={role.canSpeak ? hint : null}
    />
  )
}

/** The person who fills the stage. That ends by Escape, by a step back, and when they stop sending. */
function useFullscreen(sending: readonly ConferenceParticipant[]) {
  const chosenId = useConferenceStore((state) => state.fullscreenParticipantId)
  const chosen = sending.find(({ id }) => id === chosenId)
  const isShown = chosen !== undefined
  const isOnTop = useOverlayCloser(isShown, endFullscreen)
  useEffect(() => {
    if (chosenId === null) return
    if (!isShown) return endFullscreen()
    const onKey = ({ key, defaultPrevented }: KeyboardEvent) => {
      if (key === 'Escape' && !defaultPrevented && isOnTop()) endFullscreen()
    }
    addEventListener('keydown', onKey)
    return () => removeEventListener('keydown', onKey)
  }, [chosenId, isShown, isOnTop])
  return chosen
}

interface StageNoticeProps {
  icon: ReactNode
  title: string
  body?: string | null
  role?: 'alert' | 'status'
  /** Buttons. */
  children?: ReactNode
}

/** What stands on the stage in place of tiles. */
export function StageNotice({ icon, title, body, role, children }: StageNoticeProps) {
  return (
    <div
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it.
      tabIndex={0}
      className="qu-live flex h-full overflow-y-auto !bg-transparent -outline-offset-2"
    >
      <div role={role} className="m-auto grid justify-items-center gap-2 p-3 text-center">
        <span aria-hidden="true" className="text-live-sub [&_svg]:size-8">
          {icon}
        </span>
        <p className="text-lead font-bold text-on-dark">{title}</p>
        {body && <p className="max-w-[40ch] text-small text-live-text">{body}</p>}
        {children && <div className="mt-2 flex flex-wrap justify-center gap-2">{children}</div>}
      </div>
    </div>
  )
}
