import { useEffect, useRef } from 'react'
import type { MessageComposerProps } from '../message-composer-props.ts'

/** Takes what is dropped on the window, once. */
export function useDroppedFiles(
  { allowAttachments = true, droppedFiles, onDroppedFilesTaken }: MessageComposerProps,
  take: (files: readonly File[]) => void,
): void {
  const taken = useRef<readonly File[]>(undefined)
  useEffect(() => {
    if (!allowAttachments || !droppedFiles?.length || taken.current === droppedFiles) return
    taken.current = droppedFiles
    take(droppedFiles)
    onDroppedFilesTaken?.()
  }, [allowAttachments, droppedFiles, onDroppedFilesTaken, take])
}
