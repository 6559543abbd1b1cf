import { Phone, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { useCallStore } from '#core/live/call-store.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useCallActions } from '../signalling/page-calls.ts'
import { OUTGOING_STATE_LABELS, OUTGOING_TERMINAL_STATES } from '../tables.ts'

interface CallNoteProps {
  text: string
  isWaiting?: boolean
  children?: ReactNode
}

/** How a call stands that has no screen yet. */
export function CallNote({ text, isWaiting = true, children }: CallNoteProps) {
  return (
    <div
      role="status"
      className="qu-rise fixed inset-x-0 top-[calc(var(--qu-safe-top)+0.75rem)] z-float mx-auto flex w-fit max-w-[calc(100%-2rem)] flex-wrap items-center justify-end gap-3 rounded-card border border-hairline bg-card p-2 shadow-float"
    >
      <span
        className={`me-auto grid size-10 flex-none place-items-center rounded-pill bg-sage-tint text-sage-text ${
          isWaiting ? 'motion-safe:animate-pulse' : ''
        }`}
      >
        <Phone aria-hidden="true" size={20} />
      </span>
      <p className="min-w-[6rem] flex-1 pe-2 text-small font-semibold">{text}</p>
      {children}
    </div>
  )
}

/** How the person's own call stands, while no screen of it says so. */
export function OutgoingCallToast() {
  const { t } = useTranslation('calls')
  const { cancelOutgoing } = useCallActions()
  const outgoing = useCallStore((store) =>
    store.activeSession || store.ending ? null : store.outgoing,
  )
  const { pathname } = useLocation()
  if (!outgoing || pathname.startsWith('/call/')) return null

  const isWaiting = !OUTGOING_TERMINAL_STATES.includes(outgoing.state)
  return (
    <CallNote text={t(OUTGOING_STATE_LABELS[outgoing.state])} isWaiting={isWaiting}>
      {isWaiting && (
        <AppButton size="sm" variant="danger-outline" onClick={() => void cancelOutgoing()}>
          <X aria-hidden="true" size={16} />
          {t('session.cancel')}
        </AppButton>
      )}
    </CallNote>
  )
}
