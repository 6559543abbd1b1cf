import { lazyPart } from '#ui/screen/lazy-part.ts'

export const LumethArea = lazyPart(
  () => import('./area/LumethArea.tsx').then((m) => m.LumethArea),
  ({ onOpenProfileSection }) => ({ isOpen: true, close: () => onOpenProfileSection('') }),
)
export const CareHistoryView = lazyPart(
  () => import('./history/CareHistoryView.tsx').then((m) => m.CareHistoryView),
  ({ onBack }) => ({ isOpen: true, close: onBack }),
)
export const CareHandoverBar = lazyPart(() =>
  import('./handover/CareHandoverBar.tsx').then((m) => m.CareHandoverBar),
)
