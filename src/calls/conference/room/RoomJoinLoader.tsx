import { Radio, Video } from 'lucide-react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useNow } from '#ui/time/use-now.ts'
import { useConferenceTexts } from '../texts.ts'

const DOT_MS = 500

interface RoomJoinLoaderProps {
  status: 'connecting' | 'joining' | 'initializing_media'
  roomName?: string
  /** The loader fades, and is then out of everybody's way. */
  isOver?: boolean
  /** The loader covers the header, and a join can take most of a minute to fail. */
  onLeave(): void
}

export function RoomJoinLoader({ status, roomName, isOver, onLeave }: RoomJoinLoaderProps) {
  const { t } = useConferenceTexts()
  const step = status === 'initializing_media' ? 'initializing' : status
  const Icon = step === 'initializing' ? Video : Radio
  const dots = '.'.repeat(Math.floor(useNow(DOT_MS) / DOT_MS) % 4)
  return (
    <div
      inert={isOver}
      className={`qu-live absolute inset-0 z-float grid place-content-center justify-items-center gap-3 overflow-hidden bg-gradient-to-b from-call-video to-call-voice p-6 text-center text-on-dark transition-opacity duration-slow ${isOver ? 'opacity-0' : ''}`}
    >
      <span className="qu-join-glow absolute -start-24 -top-24 size-96 opacity-30" />
      <span className="qu-join-glow absolute -bottom-24 -end-24 size-96 opacity-20" />
      <span aria-hidden="true" className="relative mb-6 grid size-20 place-items-center">
        <span className="qu-join-ring absolute inset-0 rounded-pill bg-live-pill-hover" />
        <span className="qu-join-ring absolute inset-0 rounded-pill bg-live-pill-hover [animation-delay:-1s]" />
        <Icon size={32} />
      </span>
      <div role="status" className="relative">
        <p key={step} className="qu-rise ps-5 text-display font-bold">
          {t(`conference.joinLoader.${step}`)}
          <span aria-hidden="true" className="inline-block w-5 text-start">
            {dots}
          </span>
        </p>
      </div>
      {roomName && <bdi className="relative font-medium text-live-text">{roomName}</bdi>}
      <p className="relative text-small text-live-text">
        {t(`conference.joinLoader.${step === 'joining' ? 'joiningHint' : 'mediaHint'}`)}
      </p>
      <span className="my-3 h-1 w-48 overflow-hidden rounded-pill bg-live-pill-hover">
        <span className="qu-join-sweep block h-full bg-gradient-to-r from-transparent via-live-action to-transparent" />
      </span>
      <AppButton onClick={onLeave} className="relative">
        {t('conference.leaveRoom')}
      </AppButton>
    </div>
  )
}
