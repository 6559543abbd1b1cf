const OVERRIDES = /[\u202a-\u202e\u2066-\u2069]/g

/**
 * For the name of a person or a file. Embeddings, overrides and isolates can show "gpj.exe" as
 * "exe.jpg", or turn the sentence around the name. Half-spaces and plain direction marks stay.
 */
export function withoutDirectionOverrides(name: string): string {
  return name.replace(OVERRIDES, '')
}

/** For a name inside a sentence: in the other script it would change places with what is beside it. */
export function isolated(name: string): string {
  return `\u2068${withoutDirectionOverrides(name)}\u2069`
}

/** For normalisers: a name as it may be shown, or null for what is no text. */
export function nameOrNull(value: unknown): string | null {
  return typeof value === 'string' ? withoutDirectionOverrides(value) : null
}

/** The same without white space around it; a blank name is none. */
export function trimmedName(value: unknown): string | null {
  return nameOrNull(value)?.trim() || null
}

/** For an address, which ends there: dropping them would make a link that nobody wrote. */
export function untilDirectionOverride(address: string): string {
  return address.split(OVERRIDES, 1)[0] ?? ''
}
