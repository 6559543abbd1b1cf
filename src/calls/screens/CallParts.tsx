import { ChevronDown, Mic, MicOff, TriangleAlert, Video, VideoOff } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useCallStore } from '#core/live/call-store.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { formatDuration } from '#ui/time/format.ts'
import { useNow } from '#ui/time/use-now.ts'
import { CallKey } from '../widgets/CallKey.tsx'
import type { CallRoom } from './call-room.ts'

/** The look of words that lie on a moving picture. */
export const glassClass =
  'inline-flex min-h-7 max-w-full items-center gap-1.5 rounded-pill bg-call-glass px-2.5 text-caption font-medium leading-tight'

interface CallTopProps {
  canMinimize: boolean
  isOnPicture?: boolean
  children?: ReactNode
}

export function CallTop({ canMinimize, isOnPicture = false, children }: CallTopProps) {
  const { t } = useTranslation('calls')
  const setSessionView = useCallStore((store) => store.setSessionView)
  return (
    <div className="relative grid flex-none grid-cols-[var(--qu-tap)_minmax(0,1fr)_var(--qu-tap)] items-center justify-items-center gap-2 px-gutter pt-[calc(var(--qu-safe-top)+0.5rem)] text-center">
      <div className="size-tap">
        {canMinimize && (
          <button
            type="button"
            aria-label={t('minimize')}
            onClick={() => setSessionView('minimized')}
            className={`grid size-tap place-items-center rounded-pill ${
              isOnPicture ? 'bg-call-glass' : 'bg-live-pill hover:bg-live-pill-hover'
            }`}
          >
            <ChevronDown aria-hidden="true" size={22} />
          </button>
        )}
      </div>
      {children}
    </div>
  )
}

export function CallClock({ since }: { since: number }) {
  const { language } = useTranslation().i18n
  const now = useNow(1000)
  return (
    <bdi dir="ltr" role="timer" className="tabular-nums">
      {formatDuration(now - since, language)}
    </bdi>
  )
}

export function PulsingDot() {
  return <span className="size-2 flex-none rounded-pill bg-current motion-safe:animate-pulse" />
}

export function CallProblem({ problem }: Pick<CallRoom, 'problem'>) {
  const { t } = useTranslation('calls')
  if (!problem) return null
  return (
    <div
      role="alert"
      className="flex items-center gap-2.5 rounded-field border border-warning-border bg-warning-tint p-3 text-small text-warning-text"
    >
      <TriangleAlert aria-hidden="true" size={20} className="flex-none" />
      <p className="flex-1">{problem.text}</p>
      {problem.retry && (
        <AppButton variant="brand" size="sm" onClick={problem.retry}>
          {t('session.tryAgain')}
        </AppButton>
      )}
    </div>
  )
}

export function MicKey({ room, children }: { room: CallRoom; children?: ReactNode }) {
  const { t } = useTranslation('calls')
  return (
    <CallKey
      Icon={room.isMuted ? MicOff : Mic}
      caption={t(room.isMuted ? 'controls.micOff' : 'controls.micOn')}
      look={room.isMuted ? 'on' : 'quiet'}
      aria-label={t(room.isMuted ? 'session.ariaUnmute' : 'session.ariaMute')}
      onClick={room.toggleMic}
    >
      {children}
    </CallKey>
  )
}

export function CameraKey({ room, caption }: { room: CallRoom; caption: string }) {
  const { t } = useTranslation('calls')
  return (
    <CallKey
      caption={caption}
      Icon={room.isCameraOff ? VideoOff : Video}
      look={room.isCameraOff ? 'on' : 'quiet'}
      aria-label={t(room.isCameraOff ? 'session.ariaCameraOn' : 'session.ariaCameraOff')}
      onClick={room.toggleCamera}
    />
  )
}
