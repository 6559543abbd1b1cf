/*
 * Describes what a host tells about a home, and judges whether the answers hold together. The
 * field rules check one value at a time, and `Listing` is inferred from them, so a new field needs
 * adding only there. `checkListing` then compares values with ranges and with one another,
 * throwing at the first that fails, while `isComplete` only reports whether the expected answers
 * are given.
 */
import { flag, listOf, nullable, oneOf, record, text, type Values } from '../ground/fields.ts'
import { Refusal } from '../ground/router.ts'
import { anyNumber } from './places.ts'

/**
 * The `s` flag lets the dot match line breaks, so the pattern accepts text of several lines, and
 * the empty string too.
 */
export const anyText = text(/^.*$/s)
const typedNumber = nullable(anyNumber)
/**
 * The hour must have two digits. That fixed width is what lets `checkListing` compare times as
 * plain strings: '09:30' sorts before '16:00', while '9:30' would not.
 */
const time = text(/^([01]\d|2[0-3]):[0-5]\d$/, 'must be a time such as 16:00')
const needs = listOf(
  oneOf('non_verbal', 'toileting', 'meltdowns', 'medication_times', 'very_active', 'seizures'),
  6,
)

export const listingFields = {
  whoIsHome: record({
    adults: anyText,
    otherChildren: listOf(record({ age: anyNumber }), 100),
    pets: anyText,
  }),
  home: record({
    sizeM2: typedNumber,
    floor: typedNumber,
    lift: flag,
    yard: flag,
    stairs: flag,
    streetNoise: nullable(oneOf('quiet', 'busy')),
    calmRoom: flag,
    photoRefs: listOf(text(), 3),
  }),
  availability: record({
    days: listOf(oneOf('sat', 'sun', 'mon', 'tue', 'wed', 'thu', 'fri'), 7),
    from: time,
    to: time,
    maxHours: typedNumber,
    maxChildren: typedNumber,
  }),
  experience: record({
    yearsWithAutisticChild: typedNumber,
    ownChildAge: typedNumber,
    jobOrTraining: anyText,
  }),
  education: anyText,
  canHandle: needs,
  cannotHandle: needs,
  price: record({ kind: oneOf('free', 'hourly', 'negotiable'), amountToman: typedNumber }),
  about: anyText,
  listingPaused: flag,
}

export type Listing = Values<typeof listingFields>

export const refusedField = (field: string) =>
  new Refusal(422, `${field} cannot be so`, { code: 'invalid_listing', field })

/**
 * Both ends count as within, and null passes, since an unanswered question is not a wrong answer.
 */
const isWithin = (value: number | null, from: number, to: number) =>
  value === null || (value >= from && value <= to)

/** Clients send numbers as they were typed, so a wrong one is refused without a complaint. */
export function checkListing(listing: Listing): void {
  const { whoIsHome, home, availability, experience, canHandle, cannotHandle, price } = listing
  // Keys are the paths reported to the client. Equal times fail, as do hours that cross midnight,
  // such as 22:00 to 02:00. An hourly price without an amount counts as 0 and misses the minimum
  // of 1; other kinds may carry any amount.
  const isSound = {
    'whoIsHome.otherChildren': whoIsHome.otherChildren.every(({ age }) => isWithin(age, 0, 40)),
    'home.sizeM2': isWithin(home.sizeM2, 1, 5000),
    'home.floor': isWithin(home.floor, -3, 60),
    'availability.to': availability.from < availability.to,
    'availability.maxHours': isWithin(availability.maxHours, 1, 12),
    'availability.maxChildren': isWithin(availability.maxChildren, 1, 6),
    'experience.yearsWithAutisticChild': isWithin(experience.yearsWithAutisticChild, 0, 70),
    'experience.ownChildAge': isWithin(experience.ownChildAge, 0, 70),
    cannotHandle: !cannotHandle.some((need) => canHandle.includes(need)),
    'price.amountToman': price.kind !== 'hourly' || isWithin(price.amountToman ?? 0, 1, 10_000_000),
  }
  // Entries come in the order written above, so of several wrong fields the topmost is the one
  // reported.
  for (const [field, holds] of Object.entries(isSound)) if (!holds) throw refusedField(field)
}

/** What may truly be none, such as pets, a job or an own child, is not asked for. */
export function isComplete({ whoIsHome, home, availability, experience, ...rest }: Listing) {
  // Null and the missing first item of an empty list both become '', which fails. A 0 passes, so
  // the ground floor or zero years of experience count as answers. One need in either list is
  // enough.
  return [
    whoIsHome.adults.trim(),
    home.sizeM2,
    home.floor,
    home.streetNoise,
    availability.days[0],
    availability.maxHours,
    availability.maxChildren,
    experience.yearsWithAutisticChild,
    rest.education.trim(),
    rest.canHandle[0] ?? rest.cannotHandle[0],
  ].every((answer) => (answer ?? '') !== '')
}
