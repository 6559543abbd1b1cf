import { Phone } from 'lucide-react'
import { lazy, Suspense, useEffect } from 'react'
import { createPortal } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { useCallStore } from '#core/live/call-store.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { untilFetched } from '#core/page/next-chance.ts'
import type { ActiveCallSession } from '#core/records/call.ts'
import { ErrorBoundary } from '#ui/errors/ErrorBoundary.tsx'
import { isUnanswered } from '../records.ts'
import { preloadSfuLibrary } from '../sfu/library.ts'
import { calls } from '../signalling/page-calls.ts'
import { EndKey } from '../widgets/CallKey.tsx'
import { CallSurface, restingFocus } from '../widgets/CallSurface.tsx'
import { CallEndedScreen } from './CallEndedScreen.tsx'

const fetchCallScreen = () => import('../screens/CallScreen.tsx')

// Not a `lazyPart`, whose last resort is to load the page anew: that would drop the call.
const CallScreen = lazy(async () => ({ default: (await untilFetched(fetchCallScreen)).CallScreen }))

/** The running call, or the summary of the one that has just ended. */
export function CallSessionLayer() {
  const session = useCallStore((store) => store.activeSession)
  const ending = useCallStore((store) => store.ending)
  const isCallNear = useCallStore((store) => !!(store.incoming ?? store.outgoing))
  useEffect(() => {
    if (!isCallNear) return
    fetchCallScreen().catch(() => undefined)
    preloadSfuLibrary()
  }, [isCallNear])

  if (session) return <RunningCall key={session.call.callId} session={session} />
  return ending && <CallEndedScreen ending={ending} />
}

function RunningCall({ session }: { session: ActiveCallSession }) {
  const { t } = useTranslation('calls')
  const isMinimized = useCallStore((store) => store.sessionView === 'minimized')
  return (
    <>
      <CallSurface
        role="dialog"
        aria-label={t('session.ariaInCall')}
        isVideo={session.call.kind === 'video'}
        isMinimized={isMinimized}
      >
        <span {...restingFocus} className="sr-only">
          {t('session.inCall')}
        </span>
        <ErrorBoundary
          fallback={<BareCall session={session} status={t('session.errors.connectionProblem')} />}
        >
          <Suspense fallback={<BareCall session={session} status={t('session.connecting')} />}>
            <CallScreen session={session} />
          </Suspense>
        </ErrorBoundary>
      </CallSurface>
      <SignOverLock />
    </>
  )
}

/** A call without its screen can still be left. */
function BareCall({ session, status }: { session: ActiveCallSession; status: string }) {
  return (
    <div className="flex flex-1 flex-col items-center pb-[calc(var(--qu-safe-bottom)+1rem)]">
      <p className="my-auto text-lead text-live-text">{status}</p>
      <EndKey size="lg" isCancel={isUnanswered(session)} onClick={() => void calls.hangUp()} />
    </div>
  )
}

/** The lock hides the call, but must not hide that a microphone is open. */
function SignOverLock() {
  const { t } = useTranslation('calls')
  const isLocked = useAppLockStore((store) => store.locked)
  if (!isLocked) return null
  return createPortal(
    <p className="pointer-events-none fixed inset-x-0 top-0 z-splash flex items-center justify-center gap-2 bg-own pb-1 pt-[calc(var(--qu-safe-top)+0.25rem)] text-caption font-semibold text-on-dark">
      <Phone aria-hidden="true" size={14} />
      {t('session.ariaInCall')}
    </p>,
    document.body,
  )
}
