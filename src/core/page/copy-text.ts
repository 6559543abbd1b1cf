/** Copies a text, and tells whether that worked. Never fails. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    return copyAsSelection(text)
  }
}

/** Copies on pages that may not use the clipboard: what is selected can always be copied. */
function copyAsSelection(text: string): boolean {
  try {
    const field = document.createElement('textarea')
    field.value = text
    field.readOnly = true
    field.style.cssText = 'position:fixed;top:0;opacity:0'
    // Inside an open sheet, which would take the focus back from anywhere else.
    const focused = document.activeElement as HTMLElement | null
    const place = focused?.closest('[role=dialog]') ?? document.body
    place.append(field)
    try {
      field.select()
      field.setSelectionRange(0, text.length)
      return document.execCommand('copy')
    } finally {
      field.remove()
      focused?.focus()
    }
  } catch {
    return false
  }
}
