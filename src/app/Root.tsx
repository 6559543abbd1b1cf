import { useEffect, useState, useSyncExternalStore } from 'react'
import { createBrowserRouter, Outlet } from 'react-router'
import { RouterProvider } from 'react-router/dom'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { useToasts } from '#ui/toast.ts'
import { HistorySteps } from './HistorySteps.tsx'
import { loadAhead, realtime } from './loading.ts'
import { routeTable } from './routes.ts'
import { screens, useBeyondSignIn } from './screens.ts'

function OverPages() {
  const beyond = useBeyondSignIn()
  return beyond && <beyond.OverPages LockScreen={screens.AppLockScreen} />
}

const everyPage = (
  <>
    <HistorySteps />
    <Outlet />
    <OverPages />
  </>
)
const router = createBrowserRouter([{ element: everyPage, children: routeTable() }])
const AppToaster = lazyPart(() => import('./AppToaster.tsx').then((m) => m.AppToaster))

export function Root() {
  const [isPainted, setPainted] = useState(false)
  const Realtime = useSyncExternalStore(realtime.subscribe, realtime.peek)
  const beyond = useBeyondSignIn()
  const hasToasts = useToasts((toasts) => toasts.hasAny)
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPainted(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  useEffect(() => (isPainted ? loadAhead(router) : undefined), [isPainted])

  return (
    <>
      <RouterProvider router={router} />
      {beyond && <beyond.BesidePages Realtime={Realtime} />}
      {isPainted && (beyond || hasToasts) && <AppToaster />}
    </>
  )
}
