import { lazyScreen } from '#ui/screen/lazy-screen.ts'

export const TherapistsScreen = lazyScreen(
  () => import('./family/TherapistsScreen.tsx').then((m) => m.TherapistsScreen),
  ({ onBack }) => onBack(),
)
