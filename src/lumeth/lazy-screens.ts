import { lazyPart } from '#ui/screen/lazy-part.ts'
import { lazyScreen } from '#ui/screen/lazy-screen.ts'

export const LumethArea = lazyScreen(
  () => import('./area/LumethArea.tsx').then((m) => m.LumethArea),
  ({ onOpenProfileSection }) => onOpenProfileSection(''),
)
export const CareHistoryView = lazyScreen(
  () => import('./history/CareHistoryView.tsx').then((m) => m.CareHistoryView),
  ({ onBack }) => onBack(),
)
export const CareHandoverBar = lazyPart(() =>
  import('./handover/CareHandoverBar.tsx').then((m) => m.CareHandoverBar),
)
