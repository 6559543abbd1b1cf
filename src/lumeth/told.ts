/** How a write has ended, for `says`: read on another screen, the text has to name what it speaks of. */
export const told = (about: string, away: unknown, text: string): string =>
  away === null ? text : `${about}: ${text}`
