import { lazyPart } from '#ui/screen/lazy-part.ts'

export const TherapistsScreen = lazyPart(
  () => import('./family/TherapistsScreen.tsx').then((m) => m.TherapistsScreen),
  ({ onBack }) => ({ isOpen: true, close: onBack }),
)
