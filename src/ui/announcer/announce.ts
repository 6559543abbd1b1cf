const regions = new Set<(text: string) => void>()

/** Says something to those who use a screen reader. */
export function announce(text: string): void {
  const said = text.trim()
  if (said) for (const show of regions) show(said)
}

export function onAnnounce(show: (text: string) => void): () => void {
  regions.add(show)
  return () => {
    regions.delete(show)
  }
}
