const OVERRIDES = /[\u202a-\u202e\u2066-\u2069]/g

/**
 * The name of a person or a file without embeddings, overrides and isolates: they can show "gpj.exe" as
 * "exe.jpg", or turn the sentence around the name. Half-spaces and plain direction marks stay.
 */
export function withoutDirectionOverrides(name: string): string {
  return name.replace(OVERRIDES, '')
}

/** A name as it goes into a sentence: bare, one in the other script changes places with what is beside it. */
export function isolated(name: string): string {
  return `\u2068${withoutDirectionOverrides(name)}\u2069`
}

/** A name as it may be shown, or null for what is no text. */
export function nameOrNull(value: unknown): string | null {
  return typeof value === 'string' ? withoutDirectionOverrides(value) : null
}

/** A name as it may be shown, without white space around it, or null for a blank one. */
export function trimmedName(value: unknown): string | null {
  return nameOrNull(value)?.trim() || null
}

/** An address up to its first override. Merely without its overrides, it would be a link nobody wrote. */
export function untilDirectionOverride(address: string): string {
  return address.split(OVERRIDES, 1)[0] ?? ''
}
