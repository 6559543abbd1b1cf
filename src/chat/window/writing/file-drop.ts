import type { DragEvent } from 'react'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'

type ListDrag = DragEvent<HTMLElement>

const hasFiles = ({ dataTransfer }: ListDrag) => dataTransfer.types.includes('Files')

function setActive(isActive: boolean): void {
  const { isDropTargetActive, setIsDropTargetActive } = useChatUiStore.getState()
  if (isDropTargetActive !== isActive) setIsDropTargetActive(isActive)
}

function takeOver(event: ListDrag): void {
  if (!hasFiles(event)) return
  event.preventDefault()
  event.stopPropagation()
  setActive(true)
}

/** Files that are dropped on the messages go to the composer. */
export const fileDropHandlers = {
  onDragEnter: takeOver,
  onDragOver: takeOver,
  onDragLeave({ currentTarget, relatedTarget }: ListDrag): void {
    if (!currentTarget.contains(relatedTarget as Node | null)) setActive(false)
  },
  onDrop(event: ListDrag): void {
    if (!hasFiles(event)) return
    event.preventDefault()
    setActive(false)
    const { files } = event.dataTransfer
    if (files.length > 0) useChatUiStore.getState().setDroppedFiles([...files])
  },
}
