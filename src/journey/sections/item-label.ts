/** In UTF-16 units, as a text field counts. The service takes no more. */
export const maxItemLabelLength = 500

export interface Words {
  label: string
  value: string
}

/** Whether the title says nothing that the text does not begin with. */
export const labelIsDerived = ({ label, value }: Words) => value.trim().startsWith(label.trim())

/** The service refuses half an emoji, however often the text is sent. */
export const itemLabel = (title: string, value: string) =>
  (title.trim() || value.trim()).slice(0, maxItemLabelLength).replace(/[\ud800-\udbff]$/, '')

export const wordsFrom = (title: string, value: string): Words => ({
  label: itemLabel(title, value),
  value: value.trim(),
})
