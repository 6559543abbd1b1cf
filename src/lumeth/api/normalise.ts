/*
 * Turns untyped answers of the service into records with a fixed shape. Each reader first passes
 * its value through `fieldsOf`, so that missing parts can be read without a crash, and then gives
 * each field a checked value, a default or null. Readers used on list entries may return null,
 * which makes `listOf` leave the entry out. Bigger records are built from smaller ones: a host
 * starts from a listing, a window from a request result, and a shared profile from the whole
 * profile. The record types elsewhere are derived from these return values, so a change here
 * changes the types as well.
 */
import { nameOrNull } from '#lib/direction-overrides.ts'
import {
  fieldsOf,
  flagOf,
  listOf,
  nonEmptyTextOrNull,
  numberOf,
  numberOrNull,
  oneOf,
  textOf,
  textOrNull,
  textsOf,
} from '#lib/readers.ts'

/**
 * A status outside this list is replaced by the default of the reader that meets it: 'requested'
 * for a window, 'completed' for a history entry. A new status of the service must be added here
 * before it can show.
 */
const CARE_WINDOW_STATUSES = [
  'requested',
  'accepted',
  'awaiting_payment',
  'confirmed',
  'in_progress',
  'completed_pending',
  'completed',
  'declined',
  'cancelled',
  'refunded',
  'disputed',
] as const

/**
 * The week starts on Saturday. Days that are not listed here are dropped from a host's
 * availability.
 */
export const HOST_DAYS = ['sat', 'sun', 'mon', 'tue', 'wed', 'thu', 'fri'] as const

const MISSING_FACTS = ['age', 'talks_understands', 'bothers', 'location'] as const

/** Nearest first. */
export const DISTANCE_BANDS = ['same_neighbourhood', 'under_3km', 'under_8km', 'same_city'] as const

/**
 * Reasons beyond the third are cut off in the order they were sent: a, b, c, d, e becomes a, b, c.
 */
const MAX_REASONS = 3

/** Sections that a connection alone never opens, whatever the service sends. */
const NEVER_SHARED = ['medication', 'watch_out']

const nameOf = (value: unknown) => nameOrNull(value) ?? ''

/**
 * Keys in `missing` that are not known are dropped, so an empty `missing` does not prove that the
 * family is listed. Ask `listed` for that.
 */
export function normaliseOptIn(value: unknown) {
  const raw = fieldsOf(value)
  return {
    enabled: flagOf(raw.enabled),
    consentAt: textOrNull(raw.consentAt),
    /** Other families see this one. */
    listed: flagOf(raw.listed),
    missing: listOf(raw.missing, (key) => oneOf(MISSING_FACTS, key)),
  }
}

export function normaliseNeighbourhood(value: unknown) {
  const raw = fieldsOf(value)
  const key = textOf(raw.key)
  // Null makes `listOf` skip an entry that has no key.
  return key
    ? { key, name: textOf(raw.name), lat: numberOf(raw.lat), lng: numberOf(raw.lng) }
    : null
}

export function normaliseLocation(value: unknown) {
  const raw = fieldsOf(value)
  return {
    neighbourhood: textOf(raw.neighbourhood),
    city: textOf(raw.city),
    /** The service keeps a rounded point only. */
    gridLat: numberOrNull(raw.gridLat),
    gridLng: numberOrNull(raw.gridLng),
  }
}

function priceOf(value: unknown) {
  const raw = fieldsOf(value)
  // The last argument is the fallback, so a kind that is not known counts as 'free'.
  const kind = oneOf(['hourly', 'negotiable'], raw.kind, 'free')
  // An amount has meaning for an hourly price only. `{ kind: 'gift', amountToman: 5 }` becomes
  // free with a null amount, and a negotiable price loses its amount too.
  return { kind, amountToman: kind === 'hourly' ? numberOrNull(raw.amountToman) : null }
}

function ratingOf(value: unknown) {
  const { avg, count } = fieldsOf(value)
  return { avg: numberOf(avg), count: numberOf(count) }
}

function badgesOf(value: unknown) {
  // A badge that is missing from the answer reads as not earned.
  const { identity, credential } = fieldsOf(value)
  return { identity: flagOf(identity), credential: flagOf(credential) }
}

/**
 * The connection and its id are judged separately. `connection` falls back to 'none' for a word
 * that is not known, while `connectionId` is dropped only if the service sent exactly 'none'. A
 * card can therefore have connection 'none' and still carry an id, as one sent with 'pending' and
 * 'c1' does.
 */
export function normaliseCard(value: unknown) {
  const raw = fieldsOf(value)
  // Without a host this is an empty record, so whether there is one has to be asked of `raw.host`,
  // not of `host`.
  const host = fieldsOf(raw.host)
  return {
    personId: textOf(raw.personId),
    parentUid: textOf(raw.parentUid),
    parentName: nameOf(raw.parentName),
    parentAvatarRef: textOrNull(raw.parentAvatarRef),
    distanceBand: oneOf(DISTANCE_BANDS, raw.distanceBand, 'same_city'),
    ageBand: textOf(raw.ageBand),
    sex: oneOf(['girl'], raw.sex, 'boy'),
    reasons: textsOf(raw.reasons).slice(0, MAX_REASONS),
    host: raw.host
      ? {
          price: priceOf(host.price),
          rating: ratingOf(host.rating),
          verified: badgesOf(host.verified),
          hostedCount: numberOf(host.hostedCount),
        }
      : null,
    connection: oneOf(['requested', 'incoming', 'connected'], raw.connection, 'none'),
    connectionId: raw.connection === 'none' ? null : nonEmptyTextOrNull(raw.connectionId),
  }
}

/**
 * Never returns null, so an entry with gaps stays in the list. Anything but 'incoming' counts as
 * outgoing.
 */
export function normaliseConnection(value: unknown) {
  const raw = fieldsOf(value)
  return {
    id: textOf(raw.id),
    /** The other family's child. */
    personId: textOf(raw.personId),
    direction: oneOf(['incoming'], raw.direction, 'outgoing'),
    /** The status as it was sent: the service has two words for each. */
    status: textOf(raw.status),
    at: textOf(raw.at),
  }
}

/**
 * A section without items is kept with an empty list: `{ key: 'likes' }` becomes `{ key: 'likes',
 * items: [] }`.
 */
function sectionOf(value: unknown) {
  const raw = fieldsOf(value)
  return {
    key: textOf(raw.key),
    items: listOf(raw.items, fieldsOf).map((item) => ({
      /** The key in the journey's catalogue; null for a family's own words. */
      choiceKey: nonEmptyTextOrNull(item.choiceKey),
      label: textOf(item.label),
      value: textOf(item.value),
    })),
  }
}

function photoOf(value: unknown) {
  const raw = fieldsOf(value)
  const photoRef = textOf(raw.photoRef)
  // A photo without its reference cannot be shown, so null takes it out of the list.
  return photoRef ? { id: textOf(raw.id), photoRef, isMain: flagOf(raw.isMain) } : null
}

/**
 * Keeps all sections, medication and `watch_out` included. Whoever shows the result to another
 * family has to filter it first, as `normaliseSharedProfile` does. A sex that is not known is null
 * here, whereas a nearby card falls back to 'boy'.
 */
export function wholeProfileOf(value: unknown) {
  const raw = fieldsOf(value)
  const { firstName, ageBand, sex } = fieldsOf(raw.person)
  return {
    person: {
      firstName: nameOf(firstName),
      ageBand: textOrNull(ageBand),
      sex: oneOf(['girl', 'boy'], sex),
    },
    sections: listOf(raw.sections, sectionOf),
    photos: listOf(raw.photos, photoOf),
  }
}

export function normaliseSharedProfile(value: unknown) {
  const profile = wholeProfileOf(value)
  // The filtered sections must come after the spread, or the full list would overwrite them.
  return { ...profile, sections: profile.sections.filter(({ key }) => !NEVER_SHARED.includes(key)) }
}

/**
 * Gives a complete record even for `{}`, which makes it usable as an empty listing. Numbers that
 * cannot be read become null and flags become false. A child whose age is not a number above 0 is
 * left out, so ages 0, '4' and 7 leave only 7.
 */
export function normaliseListing(value: unknown) {
  const raw = fieldsOf(value)
  const who = fieldsOf(raw.whoIsHome)
  const home = fieldsOf(raw.home)
  const when = fieldsOf(raw.availability)
  const experience = fieldsOf(raw.experience)
  return {
    whoIsHome: {
      adults: textOf(who.adults),
      otherChildren: listOf(who.otherChildren, (child) => ({
        age: numberOf(fieldsOf(child).age),
      })).filter(({ age }) => age > 0),
      pets: textOf(who.pets),
    },
    home: {
      sizeM2: numberOrNull(home.sizeM2),
      floor: numberOrNull(home.floor),
      lift: flagOf(home.lift),
      yard: flagOf(home.yard),
      stairs: flagOf(home.stairs),
      streetNoise: oneOf(['quiet', 'busy'], home.streetNoise),
      calmRoom: flagOf(home.calmRoom),
      photoRefs: textsOf(home.photoRefs),
    },
    availability: {
      days: listOf(when.days, (day) => oneOf(HOST_DAYS, day)),
      from: textOf(when.from),
      to: textOf(when.to),
      maxHours: numberOrNull(when.maxHours),
      maxChildren: numberOrNull(when.maxChildren),
    },
    experience: {
      yearsWithAutisticChild: numberOrNull(experience.yearsWithAutisticChild),
      ownChildAge: numberOrNull(experience.ownChildAge),
      jobOrTraining: textOf(experience.jobOrTraining),
    },
    education: textOf(raw.education),
    canHandle: textsOf(raw.canHandle),
    cannotHandle: textsOf(raw.cannotHandle),
    price: priceOf(raw.price),
    about: textOf(raw.about),
    listingPaused: flagOf(raw.listingPaused),
    complete: flagOf(raw.complete),
    verified: badgesOf(raw.verified),
  }
}

function reviewOf(value: unknown) {
  const raw = fieldsOf(value)
  // Lets the reply's fields be read before it is known whether there is a reply. `raw.reply`
  // decides that below.
  const reply = fieldsOf(raw.reply)
  // The author may come as `fromUid` or `byUid`, and the first wins when both hold a text.
  return {
    id: textOf(raw.id),
    text: textOf(raw.text),
    at: textOf(raw.at),
    stars: numberOf(raw.stars),
    reply: raw.reply ? { text: textOf(reply.text), at: textOf(reply.at) } : null,
    fromUid: nonEmptyTextOrNull(raw.fromUid) ?? nonEmptyTextOrNull(raw.byUid),
  }
}

/** A host as families see them. */
export function normaliseHost(value: unknown, askedUid: string) {
  const raw = fieldsOf(value)
  const listing = normaliseListing(value)
  // Families must be able to tell "not stated" from a stated answer, so `adults` is taken out here
  // and put back only if it holds a text. Spreading a falsy value adds no property.
  const { adults, ...others } = listing.whoIsHome
  // The order matters: `whoIsHome` has to follow the listing's spread to replace the listing's own
  // version.
  return {
    ...listing,
    whoIsHome: { ...others, ...(adults && { adults }) },
    uid: textOrNull(raw.uid) ?? askedUid,
    name: nameOf(raw.name),
    avatarRef: textOrNull(raw.avatarRef),
    rating: ratingOf(raw.rating),
    reviews: listOf(raw.reviews, reviewOf),
    hostedCount: numberOf(raw.hostedCount),
  }
}

/**
 * The defaults claim the least: a state that is not known reads as 'pending', never as verified,
 * and a kind other than 'credential' as 'identity'.
 */
export function normaliseVerification(value: unknown) {
  const raw = fieldsOf(value)
  return {
    id: textOf(raw.id),
    kind: oneOf(['credential'], raw.kind, 'identity'),
    state: oneOf(['verified', 'rejected'], raw.state, 'pending'),
    /** Why it was rejected. */
    reason: nonEmptyTextOrNull(raw.reason),
    decidedAt: textOrNull(raw.decidedAt),
    discretionary: flagOf(raw.discretionary),
  }
}

/**
 * Even an empty answer gets the status 'requested', so the status proves nothing until the id has
 * been checked, as `identified` does in the client.
 */
export function normaliseRequestResult(value: unknown) {
  const raw = fieldsOf(value)
  return {
    id: textOf(raw.id),
    status: oneOf(CARE_WINDOW_STATUSES, raw.status, 'requested'),
    /** Null until a host with a negotiable price has named one. */
    priceToman: numberOrNull(raw.priceToman),
  }
}

/**
 * Id, status and price follow the rules of `normaliseRequestResult`, so both readers stay in step.
 * `role` is null when the service names neither side.
 */
export function normaliseWindow(value: unknown) {
  const raw = fieldsOf(value)
  // These three are empty records when nothing was sent. For ratings and handover that gives false
  // flags and null times, while a missing payment becomes null as a whole.
  const payment = fieldsOf(raw.payment)
  const ratings = fieldsOf(raw.ratings)
  const handover = fieldsOf(raw.handover)
  return {
    ...normaliseRequestResult(value),
    role: oneOf(['seeker', 'host'], raw.role),
    hostUid: textOf(raw.hostUid),
    hostName: nameOf(raw.hostName),
    seekerUid: textOf(raw.seekerUid),
    seekerName: nameOf(raw.seekerName),
    personId: textOf(raw.personId),
    personName: nameOf(raw.personName),
    startsAt: textOf(raw.startsAt),
    endsAt: textOf(raw.endsAt),
    note: textOf(raw.note),
    sections: textsOf(raw.sections),
    /** The care group's chat. */
    conversationRef: nonEmptyTextOrNull(raw.conversationRef),
    payment: raw.payment
      ? {
          holdId: textOrNull(payment.holdId),
          status: textOrNull(payment.status),
          /** The address as it was sent: `safeHttpUrl` makes a link of it. */
          paymentUrl: textOrNull(payment.paymentUrl),
        }
      : null,
    /** The user ids of those who have marked it as done. */
    completedBy: textsOf(raw.completedBy),
    ratings: { mine: flagOf(ratings.mine), theirs: flagOf(ratings.theirs) },
    handover: {
      arrivalReportedAt: nonEmptyTextOrNull(handover.arrivalReportedAt),
      arrivalConfirmedAt: nonEmptyTextOrNull(handover.arrivalConfirmedAt),
      arrivalUnconfirmed: flagOf(handover.arrivalUnconfirmed),
    },
  }
}

export function normaliseHistoryEntry(value: unknown) {
  const raw = fieldsOf(value)
  // The window's id may come as `windowId` or as `id`. `completedBy` is one side's name here,
  // unlike in `normaliseWindow`, where it is a list of user ids.
  return {
    windowId: textOrNull(raw.windowId) ?? textOf(raw.id),
    startsAt: textOf(raw.startsAt),
    endsAt: textOf(raw.endsAt),
    status: oneOf(CARE_WINDOW_STATUSES, raw.status, 'completed'),
    hostUid: textOf(raw.hostUid),
    hostName: nameOf(raw.hostName) || null,
    priceToman: numberOrNull(raw.priceToman),
    arrivalReportedAt: nonEmptyTextOrNull(raw.arrivalReportedAt),
    arrivalConfirmedAt: nonEmptyTextOrNull(raw.arrivalConfirmedAt),
    completedAt: nonEmptyTextOrNull(raw.completedAt),
    completedBy: oneOf(['seeker', 'host', 'system'], raw.completedBy),
  }
}

export function normaliseNote(value: unknown) {
  const raw = fieldsOf(value)
  // Each parameter gives either one pair or nothing. `flatMap` removes one level of array, so the
  // pair is wrapped once more to stay whole.
  const params = Object.entries(fieldsOf(raw.params)).flatMap(([name, sent]) => {
    // Lists keep their texts, single values stay text or number, and anything else is dropped: `{
    // a: 'x', n: 3, o: {} }` becomes `{ a: 'x', n: 3 }`. An empty list is not null, so it stays.
    const kept = Array.isArray(sent) ? textsOf(sent) : (textOrNull(sent) ?? numberOrNull(sent))
    return kept === null ? [] : [[name, kept] as const]
  })
  return { key: textOf(raw.key), params: Object.fromEntries(params) }
}
