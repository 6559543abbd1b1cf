import { type DragEvent, useState } from 'react'

type ListDrag = DragEvent<HTMLElement>

const hasFiles = ({ dataTransfer }: ListDrag) => dataTransfer.types.includes('Files')

/** Lets files be dropped on the element that gets the handlers, for as long as somebody takes them. */
export function useFileDrop(take: ((files: readonly File[]) => void) | undefined) {
  const [isOver, setOver] = useState(false)

  function takeOver(event: ListDrag): void {
    if (!hasFiles(event)) return
    // Also where nobody takes them, or the browser would leave the page and open the file.
    event.preventDefault()
    event.stopPropagation()
    event.dataTransfer.dropEffect = take ? 'copy' : 'none'
    setOver(true)
  }

  const dropHandlers = {
    onDragEnter: takeOver,
    onDragOver: takeOver,
    onDragLeave({ currentTarget, relatedTarget }: ListDrag): void {
      if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false)
    },
    onDrop(event: ListDrag): void {
      if (!hasFiles(event)) return
      event.preventDefault()
      setOver(false)
      take?.([...event.dataTransfer.files])
    },
  }
  return { isOver: isOver && take !== undefined, dropHandlers }
}
