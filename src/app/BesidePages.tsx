import type { ComponentType } from 'react'
import { useHasCalls, useNeedsCallBar } from '#core/live/call-slot.ts'
import { useSessionQuestion } from '#live/session/question.ts'
import { AppLock } from '#shell/lock/AppLock.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'

const CallLayer = lazyPart(() => import('#calls/layer/CallLayer.tsx').then((m) => m.CallLayer))

const CallBar = lazyPart(() => import('#shell/prompts/CallBar.tsx').then((m) => m.CallBar))

const MediaExplainerSheet = lazyPart(() =>
  import('#live/capture/MediaExplainerSheet.tsx').then((m) => m.MediaExplainerSheet),
)
const SessionConflictSheet = lazyPart(() =>
  import('#live/session/SessionConflictSheet.tsx').then((m) => m.SessionConflictSheet),
)
const PushListener = lazyPart(() =>
  import('#shell/prompts/PushListener.tsx').then((m) => m.PushListener),
)

interface OverPagesProps {
  LockScreen: ComponentType
}

/** What may lie over the page of any address. */
export const OverPages = ({ LockScreen }: OverPagesProps) => (
  <>
    <Calls />
    <AppLock Screen={LockScreen} />
  </>
)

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

/** What stands beside the pages, and needs none of them. */
export function BesidePages({ Realtime }: { Realtime: ComponentType | undefined }) {
  const question = useSessionQuestion((store) => store.question)
  return (
    <>
      {Realtime && <Realtime />}
      {Realtime && <MediaExplainerSheet />}
      {question && <SessionConflictSheet open onOpenChange={question.cancel} />}
      {Realtime && <PushListener />}
    </>
  )
}
