import { lazyScreen } from '#ui/screen/lazy-screen.ts'

export const GrowthPathPage = lazyScreen(
  () => import('./path/GrowthPathPage.tsx').then((m) => m.GrowthPathPage),
  ({ onBack }) => onBack(),
)
export const DailyLifeStep = lazyScreen(
  () => import('./questions/DailyLifeStep.tsx').then((m) => m.DailyLifeStep),
  ({ onLater }) => onLater(),
)
export const StartingPointQuestions = lazyScreen(
  () => import('./questions/StartingPointQuestions.tsx').then((m) => m.StartingPointQuestions),
  ({ onLater }) => onLater(),
)
