import { lazyPart } from '#ui/screen/lazy-part.ts'

export const GrowthPathPage = lazyPart(
  () => import('./path/GrowthPathPage.tsx').then((m) => m.GrowthPathPage),
  ({ onBack }) => ({ isOpen: true, close: onBack }),
)
export const DailyLifeStep = lazyPart(
  () => import('./questions/DailyLifeStep.tsx').then((m) => m.DailyLifeStep),
  ({ onLater }) => ({ isOpen: true, close: onLater }),
)
export const StartingPointQuestions = lazyPart(
  () => import('./questions/StartingPointQuestions.tsx').then((m) => m.StartingPointQuestions),
  ({ onLater }) => ({ isOpen: true, close: onLater }),
)
