// What normalisers are made of. Each takes whatever came over the wire and never throws; a field's
// own default follows with `??`.

export type Fields = Record<string, unknown>

/** A list is no record. */
export function isRecord(value: unknown): value is Fields {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/**
 * The record that an answer has to be. Anything else counts as a failed call: read with the defaults of
 * its fields, it would say "off", "free" or "there is none".
 */
export function requiredRecord<Value>(value: Value): Value & Fields {
  if (!isRecord(value)) throw new Error('The answer holds no record')
  return value
}

export function fieldsOf(value: unknown): Fields {
  return isRecord(value) ? value : {}
}

export function textOf(value: unknown): string {
  return textOrNull(value) ?? ''
}

/** A text, or what some services send in place of one: ids and values as numbers or flags. */
export function convertedTextOf(value: unknown): string {
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : textOf(value)
}

/** Any text, the empty one too. */
export function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null
}

export function nonEmptyTextOrNull(value: unknown): string | null {
  return textOf(value) || null
}

/** A text with more than white space in it, as it was sent: not trimmed. */
export function nonBlankTextOrNull(value: unknown): string | null {
  return typeof value === 'string' && value.trim() ? value : null
}

export function trimmedText(value: unknown): string | null {
  return textOf(value).trim() || null
}

export function numberOf(value: unknown): number {
  return numberOrNull(value) ?? 0
}

/** Finite numbers only; digits in a text are no number. */
export function numberOrNull(value: unknown): number | null {
  return typeof value === 'number' && Number.isFinite(value) ? value : null
}

export function flagOf(value: unknown): boolean {
  return value === true
}

/** A field's default word is given as `fallback`: after `??`, the field's type would widen to any text. */
export function oneOf<const Word>(words: readonly Word[], value: unknown): Word | null
export function oneOf<const Word>(words: readonly Word[], value: unknown, fallback: Word): Word
export function oneOf<Word>(words: readonly Word[], value: unknown, fallback: Word | null = null) {
  return words.find((word) => word === value) ?? fallback
}

/** The entries of a list, without those that `read` answers with null. */
export function listOf<Entry>(value: unknown, read: (entry: unknown) => Entry | null): Entry[] {
  if (!Array.isArray(value)) return []
  return value.map((entry) => read(entry)).filter((entry): entry is Entry => entry !== null)
}

export function textsOf(value: unknown): string[] {
  return listOf(value, textOrNull)
}
