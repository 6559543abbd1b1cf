const ARABIC_SCRIPT = /[\u0600-\u06ff]/

/** The account's own initials, as its holder sees them; empty without a name. */
export function initialsOf(name: string): string {
  const letters = name
    .trim()
    .split(/\s+/)
    .map(([letter = '']) => letter)
  const [first = ''] = letters
  // Two Persian letters side by side read as a word.
  if (letters.length === 1 || ARABIC_SCRIPT.test(name)) return first
  return first + letters[letters.length - 1]
}
