import { type ChangeEvent, useCallback, useRef } from 'react'
import type { AttachmentSource } from './attachment-sources.ts'

/** Opens the device's own picker, through one hidden field that takes `fieldProps`. */
export function useFilePicker(onPick: (files: readonly File[]) => void) {
  const field = useRef<HTMLInputElement>(null)

  const openFilePicker = useCallback(({ accept, capture, multiple }: AttachmentSource) => {
    if (!field.current) return
    Object.assign(field.current, { accept, multiple })
    if (capture) field.current.setAttribute('capture', capture)
    else field.current.removeAttribute('capture')
    field.current.click()
  }, [])

  function take({ target }: ChangeEvent<HTMLInputElement>): void {
    onPick([...(target.files ?? [])])
    // The same file can be picked again.
    target.value = ''
  }

  return { openFilePicker, fieldProps: { ref: field, onChange: take } }
}
