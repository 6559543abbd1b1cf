import type { FocusEvent } from 'react'

/** For `onFocus`: what was begun before goes on at its end. A browser would put the next words in front of it. */
export function goOnWriting({ currentTarget: field }: FocusEvent<HTMLTextAreaElement>): void {
  const end = field.value.length
  if (field.selectionEnd === 0) field.setSelectionRange(end, end)
}
