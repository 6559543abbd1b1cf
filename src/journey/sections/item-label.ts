/** The most that the service takes, in UTF-16 units, as a text field counts. */
export const maxItemLabelLength = 500

export interface Words {
  label: string
  value: string
}

/** What a form for them holds. Without a title, the label is the beginning of the text. */
export interface Texts {
  title: string
  value: string
}

export const saysSame = (one: Words, other: Words) =>
  one.label === other.label && one.value === other.value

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

export const textsOf = (words?: Words): Texts => ({
  title: words ? titleOf(words) : '',
  value: words?.value ?? '',
})

/** A family's own words in one text, below their title if somebody has given one. */
export const itemText = (words: Words) =>
  [titleOf(words).trim(), words.value.trim()].filter(Boolean).join(': ')
