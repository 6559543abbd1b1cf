import { errorBodyOf } from '#core/http/failure.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { normalizeDigits } from '#lib/digits.ts'
import { lookUp } from '#lib/look-up.ts'
import { fieldsOf, textOf, textOrNull } from '#lib/readers.ts'
import type { LumethClient } from '../api/lumeth-api.ts'
import { normaliseListing } from '../api/normalise.ts'
import type { HostListing, HostListingFields } from '../api/records.ts'

export const HOST_PHOTO_LIMIT = 3

export const fieldsOfListing = ({
  complete: _complete,
  verified: _verified,
  ...fields
}: HostListing): HostListingFields => fields

const BLANK = fieldsOfListing(normaliseListing({}))

export const HOST_LISTING_DEFAULTS: HostListingFields = {
  ...BLANK,
  availability: { ...BLANK.availability, from: '16:00', to: '20:00' },
  price: { kind: 'free', amountToman: null },
}

export type ListingProblem = 'invalidHours' | 'invalidPrice'

export function validateHostListing({ availability, price }: HostListingFields): ListingProblem[] {
  const problems: ListingProblem[] = []
  if (availability.from >= availability.to) problems.push('invalidHours')
  if (price.kind === 'hourly' && (price.amountToman ?? 0) <= 0) problems.push('invalidPrice')
  return problems
}

const SECTION_OF_FIELD = {
  whoIsHome: 'whoIsHome',
  home: 'home',
  availability: 'availability',
  experience: 'experience',
  education: 'experience',
  canHandle: 'handle',
  cannotHandle: 'handle',
  price: 'price',
  about: 'about',
  listingPaused: 'about',
} as const satisfies Record<keyof HostListingFields, string>

export type ListingSection = (typeof SECTION_OF_FIELD)[keyof HostListingFields]

/** Where the form holds the field that a refusal names, such as "availability.to". */
export function hostFieldSection(failure: unknown): ListingSection | null {
  const { field, message } = errorBodyOf(failure)
  const [name = ''] = (textOrNull(field) ?? textOf(fieldsOf(message).field)).split('.')
  return lookUp(SECTION_OF_FIELD, name) ?? null
}

export function parseFormNumber(text: string): number | null {
  const number = Number(normalizeDigits(text).replace('٫', '.'))
  return text.trim() && Number.isFinite(number) ? number : null
}

/** Whether the service would give both back alike. */
export function isSameListing(one: HostListingFields, other: HostListingFields): boolean {
  const asKept = (form: HostListingFields) =>
    JSON.stringify(fieldsOfListing(normaliseListing(form)))
  return asKept(one) === asKept(other)
}

/** The answer to a save, but for what has been changed since it was sent. */
export function withLaterEdits<Value>(sent: Value, now: Value, answer: Value): Value {
  if (isSameContent(now, sent)) return answer
  // A price is one thing: its amount belongs to its kind.
  if (typeof now !== 'object' || now === null || Array.isArray(now) || 'kind' in now) return now
  const keys = Object.keys(now) as (keyof Value)[]
  return Object.fromEntries(
    keys.map((key) => [key, withLaterEdits(sent[key], (now as Value)[key], answer[key])]),
  ) as Value
}

/** Choosing what is chosen already takes the answer back. */
export function withHandleChoice(
  form: HostListingFields,
  key: string,
  list: 'canHandle' | 'cannotHandle',
): HostListingFields {
  const others = (keys: string[]) => keys.filter((one) => one !== key)
  const next = {
    ...form,
    canHandle: others(form.canHandle),
    cannotHandle: others(form.cannotHandle),
  }
  if (!form[list].includes(key)) next[list].push(key)
  return next
}

/** Lays what was touched over what stands now, for another device may have changed the rest. */
export async function saveListing(
  api: Pick<LumethClient, 'myHost' | 'saveHost'>,
  from: HostListingFields,
  form: HostListingFields,
): Promise<HostListing> {
  const now = await api.myHost()
  return api.saveHost(withLaterEdits(from, form, now ? fieldsOfListing(now) : from))
}
