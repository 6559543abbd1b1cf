import { lazy, Suspense, useEffect, useState } from 'react'
import { createBrowserRouter } from 'react-router'
import { RouterProvider } from 'react-router/dom'
import { loadTheRest } from './page-life.ts'
import { routeTable } from './routes.ts'

const router = createBrowserRouter(routeTable())
const AppToaster = lazy(() => import('./AppToaster.tsx').then((m) => ({ default: m.AppToaster })))

export function Root() {
  const [isPainted, setPainted] = useState(false)
  useEffect(() => {
    const frame = requestAnimationFrame(() => setPainted(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  useEffect(() => {
    if (isPainted) loadTheRest()
  }, [isPainted])

  return (
    <>
      <RouterProvider router={router} />
      {isPainted && (
        <Suspense>
          <AppToaster />
        </Suspense>
      )}
    </>
  )
}
