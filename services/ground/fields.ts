/** Reads one value of a request, or refuses it by throwing `Malformed`. */
export type Rule<Value> = (value: unknown, name: string) => Value
export type Shape = Record<string, Rule<unknown>>
/**
 * The type follows from what each rule returns, so a field under `optional` is typed as possibly
 * undefined without being declared twice.
 */
export type Values<S extends Shape> = { [Name in keyof S]: ReturnType<S[Name]> }

/**
 * Thrown by the rules and caught in `answerFrom`, which answers 400 with `field` in the body and
 * passes the message to `complain`.
 */
export class Malformed extends Error {
  override name = 'Malformed'
  readonly field: string

  constructor(field: string, expected: string) {
    super(`${field} ${expected}`)
    this.field = field
  }
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Text that matches the pattern as a whole; by default anything but blanks. */
export function text(pattern = /^.*\S.*$/s, expected = 'must be text'): Rule<string> {
  return (value, name) => {
    // `test` is content with a match anywhere, so each pattern has to bring its own ^ and $.
    if (typeof value !== 'string' || !pattern.test(value)) throw new Malformed(name, expected)
    return value
  }
}

/**
 * Values are compared without conversion: `flag` accepts true but refuses the text "true".
 */
export function oneOf<const Choice>(...choices: Choice[]): Rule<Choice> {
  return (value, name) => {
    if (!choices.includes(value as Choice)) {
      throw new Malformed(name, `must be one of ${JSON.stringify(choices)}`)
    }
    return value as Choice
  }
}

export const flag: Rule<boolean> = oneOf(true, false)

/**
 * `from` is included and `below` is not: `wholeNumber(0, 3)` accepts 0, 1 and 2.
 */
export function wholeNumber(from: number, below: number): Rule<number> {
  return (value, name) => {
    if (!Number.isInteger(value) || (value as number) < from || (value as number) >= below) {
      throw new Malformed(name, `must be a whole number from ${from} to below ${below}`)
    }
    return value as number
  }
}

/** A whole number in an address, where everything is text. */
export function numeral(from: number, below = Number.MAX_SAFE_INTEGER): Rule<number> {
  const number = wholeNumber(from, below)
  // Only plain digits become a number, so "12" is read as 12. Text such as "-1" or "1.5" goes on
  // unchanged, and `wholeNumber` refuses it because it is no number.
  return (value, name) => number(/^\d+$/.test(String(value)) ? Number(value) : value, name)
}

export function listOf<Value>(rule: Rule<Value>, atMost: number): Rule<Value[]> {
  return (value, name) => {
    if (!Array.isArray(value) || value.length > atMost) {
      throw new Malformed(name, `must be a list of at most ${atMost}`)
    }
    return value.map((item, index) => rule(item, `${name}[${index}]`))
  }
}

export function optional<Value>(rule: Rule<Value>): Rule<Value | undefined> {
  // Only undefined skips the rule. Null still reaches it, and is refused unless that rule accepts
  // null.
  return (value, name) => (value === undefined ? undefined : rule(value, name))
}

export function nullable<Value>(rule: Rule<Value>): Rule<Value | null> {
  return (value, name) => (value === null ? null : rule(value, name))
}

/** An object with these fields and no others. */
export function record<S extends Shape>(shape: S): Rule<Values<S>> {
  return (value, name) => {
    // `answerFrom` reads a body under an empty name, so its fields are reported bare, while those
    // of a query appear as "query.limit".
    const inside = (field: string) => (name ? `${name}.${field}` : field)
    if (!isRecord(value)) throw new Malformed(name || 'body', 'must be an object')
    for (const field of Object.keys(value)) {
      // Asks for own fields only, or a name such as "constructor" would pass as known through the
      // prototype.
      if (!Object.hasOwn(shape, field)) throw new Malformed(inside(field), 'is not a known field')
    }
    // Goes through the shape, not the value: a missing field reaches its rule as undefined, which
    // `optional` lets through and `text` refuses.
    return Object.fromEntries(
      Object.entries(shape).map(([field, rule]) => [field, rule(value[field], inside(field))]),
    ) as Values<S>
  }
}

/** An object whose fields are some library's business, or the client's own. */
export const anyRecord: Rule<Record<string, unknown>> = (value, name) => {
  if (!isRecord(value)) throw new Malformed(name, 'must be an object')
  return value
}

export const phoneNumber = text(/^\+[1-9]\d{7,14}$/, 'must be "+", the country code and the number')
export const countryCode = text(/^[A-Z]{2}$/, 'must be a country code of two capitals')
export const personaCode = oneOf('family', 'practitioner')
export const language = oneOf('fa', 'en')
export const timeZone = text(/^[A-Za-z].{0,63}$/, 'must be a zone name')
export const fileKind = oneOf('image', 'video', 'audio', 'voice', 'file')
export const sixDigits = text(/^\d{6}$/, 'must be six digits')

/**
 * The pattern alone would let 2014-02-30 through. As a date it is either invalid, where `toJSON`
 * gives null, or rolls over to 2014-03-02, which no longer starts with the given text.
 */
export const day: Rule<string> = (value, name) => {
  const valid =
    typeof value === 'string' &&
    /^\d{4}-\d\d-\d\d$/.test(value) &&
    new Date(`${value}T00:00Z`).toJSON()?.startsWith(value)
  if (!valid) throw new Malformed(name, 'must be a day such as 2014-03-21')
  return value
}

export const moment = text(
  /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?(Z|[+-]\d\d:\d\d)$/,
  'must be an instant such as 2014-03-21T08:00:00.000Z',
)

export const legalVersion = text(/^v[1-9]\d{0,2}$/, 'must be a version such as v3')

/** The versions that a person accepted before they had a session. */
export const legalVersions = {
  termsVersion: optional(legalVersion),
  privacyVersion: optional(legalVersion),
}
