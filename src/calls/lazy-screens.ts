import { lazyPart } from '#ui/screen/lazy-part.ts'

export const GroupMediaPanel = lazyPart(
  () => import('./conference/group/GroupMediaPanel.tsx').then((m) => m.GroupMediaPanel),
  ({ onClose }) => ({ isOpen: true, close: onClose }),
)
