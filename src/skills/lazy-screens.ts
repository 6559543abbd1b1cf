import { lazyScreen, ScreenShape } from '#ui/screen/LazyScreen.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'

export const GrowthPathPage = lazyScreen(() =>
  import('./path/GrowthPathPage.tsx').then((m) => m.GrowthPathPage),
)

/** The setup's questions can be answered any time: when they cannot come, the family goes on without. */
const goOnWithout = ({ onLater }: { onLater: () => void }) => ({ isOpen: true, close: onLater })

export const DailyLifeStep = lazyPart(
  () => import('./questions/DailyLifeStep.tsx').then((m) => m.DailyLifeStep),
  goOnWithout,
  ScreenShape,
)
export const StartingPointQuestions = lazyPart(
  () => import('./questions/StartingPointQuestions.tsx').then((m) => m.StartingPointQuestions),
  goOnWithout,
  ScreenShape,
)
