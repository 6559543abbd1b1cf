import { useEffect } from 'react'
import { lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { sayNotLoaded } from '#ui/screen/lazy-part.ts'

export const GrowthPathPage = lazyScreen(() =>
  import('./path/GrowthPathPage.tsx').then((m) => m.GrowthPathPage),
)

/** The setup's questions can be answered any time: when they cannot come, the family goes on without. */
function LeftForLater({ onLater }: { onLater: () => void }) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, though the callback is new each time.
  useEffect(() => {
    sayNotLoaded()
    onLater()
  }, [])
  return null
}
const leaveForLater = () => LeftForLater

export const DailyLifeStep = lazyScreen(() =>
  import('./questions/DailyLifeStep.tsx').then((m) => m.DailyLifeStep, leaveForLater),
)
export const StartingPointQuestions = lazyScreen(() =>
  import('./questions/StartingPointQuestions.tsx').then(
    (m) => m.StartingPointQuestions,
    leaveForLater,
  ),
)
