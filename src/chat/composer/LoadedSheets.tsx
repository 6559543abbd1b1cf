import { memo } from 'react'
import { lazyPart } from '#ui/screen/lazy-part.ts'

/** The composer's sheets. It is drawn anew at every key, and they need not be. */
export const LoadedSheets = memo(
  lazyPart(
    () => import('./ComposerSheets.tsx').then((m) => m.ComposerSheets),
    ({ openSheet, onClose }) => ({ isOpen: openSheet !== null, close: onClose }),
  ),
)
