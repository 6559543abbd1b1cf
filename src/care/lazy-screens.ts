import { lazyScreen } from '#ui/screen/LazyScreen.tsx'

export const TherapistsScreen = lazyScreen(() =>
  import('./family/TherapistsScreen.tsx').then((m) => m.TherapistsScreen),
)
