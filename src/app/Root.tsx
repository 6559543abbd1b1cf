import { Suspense, useEffect, useState, useSyncExternalStore } from 'react'
import { createBrowserRouter, Outlet } from 'react-router'
import { RouterProvider } from 'react-router/dom'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { HistorySteps } from './HistorySteps.tsx'
import { loadTheRest } from './page-life.ts'
import { createPart } from './part.ts'
import { routeTable } from './routes.ts'

const everyPage = (
  <>
    <HistorySteps />
    <Outlet />
  </>
)
const router = createBrowserRouter([{ element: everyPage, children: routeTable() }])
const AppToaster = lazyPart(() => import('./AppToaster.tsx').then((m) => m.AppToaster))
const realtime = createPart(() =>
  import('#realtime/bootstrap/RealtimeBootstrap.tsx').then((m) => m.RealtimeBootstrap),
)

export function Root() {
  const [isPainted, setPainted] = useState(false)
  const RealtimeBootstrap = useSyncExternalStore(realtime.subscribe, realtime.peek)
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPainted(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  useEffect(() => {
    if (!isPainted) return
    // Small, and what the signed-out wait for: behind all the rest it would come long after the splash.
    const signIn = import('#shell/sign-in/LoginScreen.tsx').catch(() => null)
    void signIn.then(() => loadTheRest(realtime))
  }, [isPainted])

  return (
    <>
      <RouterProvider router={router} />
      {RealtimeBootstrap && <RealtimeBootstrap />}
      {isPainted && (
        <Suspense>
          <AppToaster />
        </Suspense>
      )}
    </>
  )
}
