import { errorBodyOf } from '#core/http/failure.ts'
import { isSameContent } from '#core/page/same-content.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { normalizeDigits } from '#lib/digits.ts'
import { lookUp } from '#lib/look-up.ts'
import { fieldsOf, numberOf, textOf, textOrNull } from '#lib/readers.ts'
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
  if (price.kind === 'hourly' && numberOf(price.amountToman) <= 0) problems.push('invalidPrice')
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

/** A number as people type it, null for none, and the text itself where none can be read. */
export function parseFormNumber(text: string): number | string | null {
  // One that is copied from a Persian text has unseen marks around it.
  const typed = normalizeDigits(text)
    .replace(/\p{Cf}/gu, '')
    .trim()
  if (!typed) return null
  // People type "6/5" and "1,200": before three last digits the sign parts thousands.
  const plain = typed.replace(/[,/\u066c\u060c](?=\d{3}(?!\d))/g, '')
  const number = Number(plain.replace(/[,/\u066b\u066c\u060c]/, '.'))
  return Number.isFinite(number) ? number : text
}

/** The single answers of a listing, such as "home.floor". A price is one: its amount belongs to its kind. */
export type ListingAnswers = Record<string, unknown>

export const answersOf = (listing: HostListingFields): ListingAnswers =>
  Object.fromEntries(
    Object.entries(listing).flatMap(([name, value]) =>
      typeof value !== 'object' || Array.isArray(value) || 'kind' in value
        ? [[name, value]]
        : Object.entries(value).map(([key, one]) => [`${name}.${key}`, one]),
    ),
  )

export function withAnswers(listing: HostListingFields, answers: ListingAnswers) {
  const next: Record<string, unknown> = { ...listing }
  for (const [path, value] of Object.entries(answers)) {
    const [name = '', key] = path.split('.')
    next[name] = key ? { ...(next[name] as object), [key]: value } : value
  }
  return next as unknown as HostListingFields
}

/** The service takes a listing as a whole, of which another device may have changed the rest. */
export function listingWrite(
  api: Pick<LumethClient, 'myHost' | 'saveHost'>,
  answers: ListingAnswers,
): Write<HostListing, void, ListingAnswers> {
  let before: HostListing | null = null
  return {
    carries: answers,
    second: 'nothing',
    isRecord: true,
    async known() {
      before = await api.myHost()
    },
    send: () =>
      api.saveHost(withAnswers(before ? fieldsOfListing(before) : HOST_LISTING_DEFAULTS, answers)),
    async find({ words }) {
      const now = await api.myHost()
      // Read like the listing itself, of which the service keeps no child without an age.
      const wanted = now && {
        ...now,
        ...fieldsOfListing(normaliseListing(withAnswers(now, words))),
      }
      return isSameContent(now, wanted) ? now : null
    },
  }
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
