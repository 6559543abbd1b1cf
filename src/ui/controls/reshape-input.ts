const lengthWithoutBlanks = (text: string) => text.replace(/\s/g, '').length

/**
 * Writes what a field shall show in place of what was just typed, and keeps the caret behind the same
 * sign. Left to React it would jump to the end, and a digit corrected in the middle would land there.
 */
export function reshapeInput(field: HTMLInputElement, shape: (typed: string) => string): string {
  const typed = field.value
  const shaped = shape(typed)
  if (shaped === typed) return shaped
  const caret = field.selectionStart ?? typed.length
  const before = lengthWithoutBlanks(shape(typed.slice(0, caret)))
  let place = caret === typed.length ? shaped.length : 0
  while (place < shaped.length && lengthWithoutBlanks(shaped.slice(0, place)) < before) place++
  field.value = shaped
  field.setSelectionRange(place, place)
  return shaped
}
