/** An address from outside as the browser will read it, if it leads to a web page; else null. */
export function safeHttpUrl(value: unknown): string | null {
  if (typeof value !== 'string') return null
  try {
    const { protocol, href } = new URL(value)
    return protocol === 'https:' || protocol === 'http:' ? href : null
  } catch {
    return null
  }
}
