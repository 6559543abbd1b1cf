/** The lines of a text, each with its line feed. */
export function linesOf(text: string): string[] {
  return text.match(/[^\n]*\n|[^\n]+$/g) ?? []
}

/** The text trimmed, and cut to as many letters as a service takes; never in the middle of one. */
export function cutToLetters(text: string, letters: number): string {
  return [...text.trim()].slice(0, letters).join('')
}
