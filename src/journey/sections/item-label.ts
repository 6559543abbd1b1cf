/** The most that the service takes, in UTF-16 units, as a text field counts. */
export const maxItemLabelLength = 500

export interface Words {
  label: string
  value: string
}

/** Whether the title only repeats the beginning of the text. */
export const labelIsDerived = ({ label, value }: Words) => value.trim().startsWith(label.trim())

/** The service refuses half an emoji, however often the text is sent. */
export const itemLabel = (title: string, value: string) =>
  (title.trim() || value.trim()).slice(0, maxItemLabelLength).replace(/[\ud800-\udbff]$/, '')

export const wordsFrom = (title: string, value: string): Words => ({
  label: itemLabel(title, value),
  value: value.trim(),
})

/** The title that somebody has given. */
export const titleOf = (words: Words) => (labelIsDerived(words) ? '' : words.label)

/** A family's own words in one text, below their title if somebody has given one. */
export const itemText = (words: Words) =>
  [titleOf(words).trim(), words.value.trim()].filter(Boolean).join(': ')

/** What was touched since `before`, laid over what stands there now. */
export function laidOver(now: Words, before: Words, typed: Words): Words {
  const hasTitle = typed.label !== itemLabel('', typed.value)
  const isTitleKept = hasTitle ? typed.label === before.label : labelIsDerived(before)
  const title = hasTitle ? typed.label : ''
  const isValueKept = typed.value === before.value.trim()
  return wordsFrom(isTitleKept ? titleOf(now) : title, isValueKept ? now.value : typed.value)
}
