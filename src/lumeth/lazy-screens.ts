import { lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'

export const LumethArea = lazyScreen(() =>
  import('./area/LumethArea.tsx').then((m) => m.LumethArea),
)
export const CareHistoryView = lazyScreen(() =>
  import('./history/CareHistoryView.tsx').then((m) => m.CareHistoryView),
)
export const CareHandoverBar = lazyPart(() =>
  import('./handover/CareHandoverBar.tsx').then((m) => m.CareHandoverBar),
)
