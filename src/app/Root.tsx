import { useEffect, useState, useSyncExternalStore } from 'react'
import { createBrowserRouter, Outlet } from 'react-router'
import { RouterProvider } from 'react-router/dom'
import { useHasCalls, useNeedsCallBar } from '#core/live/call-slot.ts'
import { useSessionQuestion } from '#live/session/question.ts'
import { AppLock } from '#shell/lock/AppLock.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { HistorySteps } from './HistorySteps.tsx'
import { loadAhead, realtime } from './loading.ts'
import { routeTable } from './routes.ts'
import { screens } from './screens.ts'

const CallLayer = lazyPart(() => import('#calls/layer/CallLayer.tsx').then((m) => m.CallLayer))

const CallBar = lazyPart(() => import('#shell/prompts/CallBar.tsx').then((m) => m.CallBar))

/**
 * Calls ring in one layout only, but go on wherever a tapped notification or a link leads. Inside a layout
 * they would hang up on the way, since it is drawn anew.
 */
function Calls() {
  const needsBar = useNeedsCallBar()
  return (
    useHasCalls() && (
      <SilentBoundary>
        <CallLayer />
        {needsBar && (
          <div className="fixed inset-x-0 top-0 z-float">
            <CallBar />
          </div>
        )}
      </SilentBoundary>
    )
  )
}

const everyPage = (
  <>
    <HistorySteps />
    <Outlet />
    <Calls />
    <AppLock Screen={screens.AppLockScreen} />
  </>
)
const router = createBrowserRouter([{ element: everyPage, children: routeTable() }])
const AppToaster = lazyPart(() => import('./AppToaster.tsx').then((m) => m.AppToaster))
const MediaExplainerSheet = lazyPart(() =>
  import('#live/capture/MediaExplainerSheet.tsx').then((m) => m.MediaExplainerSheet),
)
const SessionConflictSheet = lazyPart(() =>
  import('#live/session/SessionConflictSheet.tsx').then((m) => m.SessionConflictSheet),
)
const PushListener = lazyPart(() =>
  import('#shell/prompts/PushListener.tsx').then((m) => m.PushListener),
)

export function Root() {
  const question = useSessionQuestion((store) => store.question)
  const [isPainted, setPainted] = useState(false)
  const RealtimeBootstrap = useSyncExternalStore(realtime.subscribe, realtime.peek)
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPainted(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  useEffect(() => (isPainted ? loadAhead(router) : undefined), [isPainted])

  return (
    <>
      <RouterProvider router={router} />
      {RealtimeBootstrap && <RealtimeBootstrap />}
      {RealtimeBootstrap && <MediaExplainerSheet />}
      {question && <SessionConflictSheet open onOpenChange={question.cancel} />}
      {RealtimeBootstrap && <PushListener />}
      {isPainted && <AppToaster />}
    </>
  )
}
