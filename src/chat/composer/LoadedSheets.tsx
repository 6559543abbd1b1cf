import { type ComponentType, memo, useEffect, useState } from 'react'
import type { ComposerSheetsProps } from './ComposerSheets.tsx'

/**
 * The composer's sheets, fetched once it stands. If that fails, the next one that is opened tries
 * again: the composer must not fall with them, because somebody is writing in it.
 */
export const LoadedSheets = memo(function LoadedSheets(props: ComposerSheetsProps) {
  const [Sheets, setSheets] = useState<ComponentType<ComposerSheetsProps> | null>(null)
  const { openSheet } = props
  // biome-ignore lint/correctness/useExhaustiveDependencies: each opening is another try.
  useEffect(() => {
    if (Sheets) return
    import('./ComposerSheets.tsx').then(
      ({ ComposerSheets }) => setSheets(() => ComposerSheets),
      (failure) => console.warn('[composer] no sheets yet', failure),
    )
  }, [Sheets, openSheet])
  return Sheets && <Sheets {...props} />
})
