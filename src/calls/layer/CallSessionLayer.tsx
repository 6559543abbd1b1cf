import { type ComponentType, lazy, Suspense, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useCallStore } from '#core/live/call-store.ts'
import { untilFetched } from '#core/page/next-chance.ts'
import type { ActiveCallSession } from '#core/records/call.ts'
import { preloadSfuLibrary } from '#live/sfu/library.ts'
import { ErrorBoundary } from '#ui/errors/ErrorBoundary.tsx'
import { restingFocus } from '#ui/overlays/focus-trap.ts'
import { isUnanswered } from '../records.ts'
import { calls } from '../signalling/page-calls.ts'
import { EndKey } from '../widgets/CallKey.tsx'
import { CallSurface } from '../widgets/CallSurface.tsx'
import { CallEndedScreen } from './CallEndedScreen.tsx'

let fetchedScreen: ComponentType<{ session: ActiveCallSession }> | undefined

async function fetchCallScreen() {
  fetchedScreen = (await import('../screens/CallScreen.tsx')).CallScreen
  return fetchedScreen
}

// Not a `lazyPart`, whose last resort is to load the page anew: that would drop the call.
const LateScreen = lazy(async () => ({ default: await untilFetched(fetchCallScreen) }))

/** The running call, or the summary of the one that has just ended, which waits while another rings. */
export function CallSessionLayer() {
  const session = useCallStore((store) => store.activeSession)
  const ending = useCallStore((store) => store.ending)
  const isRinging = useCallStore((store) => store.incoming !== null)
  const isCallNear = useCallStore((store) => !!(store.incoming ?? store.outgoing))
  useEffect(() => {
    if (!isCallNear) return
    fetchCallScreen().catch(() => undefined)
    preloadSfuLibrary()
  }, [isCallNear])

  if (session) return <RunningCall key={session.call.callId} session={session} />
  return ending && !isRinging && <CallEndedScreen ending={ending} />
}

function RunningCall({ session }: { session: ActiveCallSession }) {
  const { t } = useTranslation('calls')
  const isMinimized = useCallStore((store) => store.sessionView === 'minimized')
  // React holds back for 300 ms what has once suspended, and the join begins only with the screen.
  const [CallScreen] = useState(() => fetchedScreen ?? LateScreen)
  return (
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
