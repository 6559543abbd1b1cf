/** Saves a file under a name, as a press on a link does. */
export function downloadViaAnchor(address: string, name: string): void {
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.target = '_blank'
  link.rel = 'noopener noreferrer'
  document.body.append(link)
  link.click()
  link.remove()
}
