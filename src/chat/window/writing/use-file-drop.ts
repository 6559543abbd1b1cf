import { type DragEvent, useState } from 'react'

type ListDrag = DragEvent<HTMLElement>

const hasFiles = ({ dataTransfer }: ListDrag) => dataTransfer.types.includes('Files')

/** Lets files be dropped on the element that gets the handlers. */
export function useFileDrop(take: (files: readonly File[]) => void) {
  const [isOver, setOver] = useState(false)

  function takeOver(event: ListDrag): void {
    if (!hasFiles(event)) return
    event.preventDefault()
    event.stopPropagation()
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
      take([...event.dataTransfer.files])
    },
  }
  return { isOver, dropHandlers }
}
