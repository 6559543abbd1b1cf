import { memo } from 'react'
import { lazyPart } from '#ui/screen/lazy-part.ts'

/** The composer's sheets, which need not be drawn anew at every key, as the composer is. */
export const LoadedSheets = memo(
  lazyPart(
    () => import('./ComposerSheets.tsx').then((m) => m.ComposerSheets),
    ({ openSheet, onClose }) => ({ isOpen: openSheet !== null, close: onClose }),
  ),
)
