import { type ChangeEvent, useCallback, useRef } from 'react'

export interface FileSource {
  /** The kinds of file that the device offers. */
  accept: string
  /** Opens the camera instead of a list of files. */
  capture?: 'environment'
  multiple?: boolean
}

/**
 * Opens the device's own picker, through one hidden field that takes `fieldProps`. A field that leaves the
 * page while the picker is open hears of no file.
 */
export function useFilePicker(onPick: (files: readonly [File, ...File[]]) => void) {
  const field = useRef<HTMLInputElement>(null)

  const openFilePicker = useCallback(({ accept, capture, multiple = false }: FileSource) => {
    if (!field.current) return
    Object.assign(field.current, { accept, multiple })
    if (capture) field.current.setAttribute('capture', capture)
    else field.current.removeAttribute('capture')
    field.current.click()
  }, [])

  function take({ target }: ChangeEvent<HTMLInputElement>): void {
    const [file, ...more] = target.files ?? []
    // Once the field is empty, the same file can be picked again.
    target.value = ''
    if (file) onPick([file, ...more])
  }

  return { openFilePicker, fieldProps: { ref: field, onChange: take } }
}
