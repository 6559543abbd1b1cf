import type { FocusEvent } from 'react'

const seen = new WeakSet<HTMLTextAreaElement>()

/**
 * For `onFocus`: what was begun before goes on at its end. A browser would put the next words in front of it.
 * Only the first time: whoever comes back from another window finds the caret where they had put it.
 */
export function goOnWriting({ currentTarget: field }: FocusEvent<HTMLTextAreaElement>): void {
  const end = field.value.length
  if (!seen.has(field) && field.selectionEnd === 0) field.setSelectionRange(end, end)
  seen.add(field)
}
