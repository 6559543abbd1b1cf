import { Phone, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { useCallStore } from '#core/live/call-store.ts'
import { mergeClassNames } from '#ui/class-names.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useCallActions } from '../signalling/page-calls.ts'
import { OUTGOING_STATE_LABELS, OUTGOING_TERMINAL_STATES } from '../tables.ts'

/** How the person's own call stands, while no screen of it says so. */
export function OutgoingCallToast({ className }: { className?: string }) {
  const { t } = useTranslation('calls')
  const { cancelOutgoing } = useCallActions()
  const outgoing = useCallStore((store) =>
    store.activeSession || store.ending ? null : store.outgoing,
  )
  const { pathname } = useLocation()
  if (!outgoing || pathname.startsWith('/call/')) return null

  const isWaiting = !OUTGOING_TERMINAL_STATES.includes(outgoing.state)
  return (
    <div
      role="status"
      className={mergeClassNames(
        'qu-rise flex w-fit max-w-[calc(100%-2rem)] items-center gap-3 rounded-card border border-hairline bg-card p-2 shadow-float',
        className,
      )}
    >
      <span
        className={`grid size-10 flex-none place-items-center rounded-pill bg-sage-tint text-sage-text ${
          isWaiting ? 'motion-safe:animate-pulse' : ''
        }`}
      >
        <Phone aria-hidden="true" size={20} />
      </span>
      <p className="min-w-0 pe-2 text-small font-semibold">
        {t(OUTGOING_STATE_LABELS[outgoing.state])}
      </p>
      {isWaiting && (
        <AppButton size="sm" variant="danger-outline" onClick={() => void cancelOutgoing()}>
          <X aria-hidden="true" size={16} />
          {t('session.cancel')}
        </AppButton>
      )}
    </div>
  )
}
