/** The lines of a text, each with its line feed. */
export function linesOf(text: string): string[] {
  return text.match(/[^\n]*\n|[^\n]+$/g) ?? []
}

/** Trimmed, and no longer than a service takes; never cut in the middle of a letter. */
export function cutToLetters(text: string, letters: number): string {
  return [...text.trim()].slice(0, letters).join('')
}
