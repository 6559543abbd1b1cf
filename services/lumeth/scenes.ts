/*
 * Builds families, listings and care windows in a chosen state without playing the steps that lead
 * there. A scene states only what matters, and defaults fill in the rest. The work goes through
 * the same stores and services as the rest of the program, such as `hosts.save` and
 * `life.request`, rather than straight to the tables. A family should come before its windows,
 * since `window` throws when the seeker has no child.
 */
import type { Ground } from '../ground/ground.ts'
import { createItems } from '../journey/items.ts'
import { createPersons } from '../journey/persons.ts'
import { createFamilies } from './families.ts'
import { createHosts } from './hosts.ts'
import { createWindowLife } from './life.ts'
import type { Listing } from './listing.ts'
import { createPlaces } from './places.ts'
import { SHAREABLE_SECTIONS } from './profiles.ts'
import type { NeighbourhoodKey } from './seed/neighbourhoods.ts'
import { type CareWindow, createLumethStore, HOUR_MS, type Side } from './store.ts'

/**
 * Answers everything `isComplete` asks for, so a scene that changes a few fields still yields a
 * complete listing. The child's age is null because it may truly be missing.
 */
const PLAIN_LISTING: Listing = {
  whoIsHome: { adults: 'من و همسرم', otherChildren: [], pets: '' },
  home: {
    sizeM2: 90,
    floor: 1,
    lift: true,
    yard: false,
    stairs: false,
    streetNoise: 'quiet',
    calmRoom: true,
    photoRefs: [],
  },
  availability: {
    days: ['sat', 'mon', 'wed'],
    from: '16:00',
    to: '20:00',
    maxHours: 4,
    maxChildren: 2,
  },
  experience: { yearsWithAutisticChild: 4, ownChildAge: null, jobOrTraining: '' },
  education: 'کارشناسی',
  canHandle: ['non_verbal', 'toileting', 'medication_times'],
  cannotHandle: [],
  price: { kind: 'hourly', amountToman: 100_000 },
  about: '',
  listingPaused: false,
}

/**
 * The parts that are records themselves, where a scene may give some of the fields and keep the
 * others.
 */
type Part = 'whoIsHome' | 'home' | 'availability' | 'experience'

/** What differs from a plain, complete listing; the price is Toman an hour, or 0 for none. */
export type ListingScene = { [Name in Part]?: Partial<Listing[Name]> } & Partial<
  Omit<Listing, Part | 'price'> & { price: number | 'negotiable' }
>

export interface FamilyScene {
  neighbourhood?: NeighbourhoodKey
  /** By section, beside what the profile holds. */
  choices?: Record<string, string[]>
}

export interface WindowScene {
  status: CareWindow['status']
  /** Null stands for a host who has yet to name it. */
  priceToman?: number | null
  /** Negative for the past; by default a time that fits the status. */
  startsInHours?: number
  hours?: number
  note?: string
  sections?: readonly string[]
  /**
   * 'reported' sets the family's arrival only, 'confirmed' sets the host's as well.
   */
  handover?: 'reported' | 'confirmed'
  /**
   * Who said first that the care was done; a completed window is then confirmed by the other side.
   */
  markedDoneBy?: Side
}

/**
 * With the default three hours, -1 puts now inside the window, -4 ends it an hour ago and -30 ends
 * it 27 hours ago. Statuses not listed start 48 hours ahead.
 */
const STARTS_IN_HOURS: Partial<Record<CareWindow['status'], number>> = {
  in_progress: -1,
  completed_pending: -4,
  completed: -30,
  disputed: -30,
}

/**
 * One choice for each section without which a family is not listed.
 */
const LEAST_PROFILE = { talks_understands: 'uses_gestures', bothers: 'loud_sounds' }

/** Puts things at once where people would bring them step by step: for the seed and the driver. */
export function createScenes(ground: Ground) {
  const store = createLumethStore(ground)
  const families = createFamilies(ground)
  const places = createPlaces(ground)
  const hosts = createHosts(ground)
  const life = createWindowLife(ground)
  const items = createItems(ground)

  function childIdOf(uid: string): string {
    const child = store.childOf(uid)
    if (!child) throw new Error(`${store.nameOf(uid)} has no child`)
    return child.id
  }

  /** Whoever has no child gets one. */
  function fillProfile(uid: string, choices: FamilyScene['choices'] = {}): string {
    // Seven and a half years of 365 days back, cut to the date alone.
    const dateOfBirth = store.instant(-7.5 * 365 * 24 * HOUR_MS).slice(0, 10)
    const child = { firstName: 'سپهر', lastName: 'بهاری', sex: 'boy', dateOfBirth } as const
    const { id } = store.childOf(uid) ?? createPersons(ground).create(child, [uid])
    for (const [sectionKey, keys] of Object.entries(choices)) {
      for (const choiceKey of keys) items.record(id, uid, { sectionKey, choiceKey })
    }
    // Runs after the given choices, so a section they have filled gets nothing added: a family
    // given only 'crowds' under `bothers` does not also get 'loud_sounds'.
    for (const [sectionKey, choiceKey] of Object.entries(LEAST_PROFILE)) {
      if (!items.itemsOf(id, sectionKey).length) items.record(id, uid, { sectionKey, choiceKey })
    }
    return id
  }

  function family(uid: string, { neighbourhood, choices }: FamilyScene = {}): string {
    const id = fillProfile(uid, choices)
    // A named neighbourhood moves the family; without one, a family that already has a place stays
    // there.
    if (neighbourhood || !places.placeOf(id)) places.settleIn(id, neighbourhood ?? 'yousefabad')
    // Comes last, when the place and the least profile are in.
    families.optIn(id, uid)
    return id
  }

  function listing(uid: string, { price, ...given }: ListingScene = {}): void {
    const before = hosts.listingOf(uid) ?? PLAIN_LISTING
    // 120,000 becomes an hourly price, and 0 becomes free with no amount. An undefined price also
    // lands on free here, but is never used, as the save below keeps the earlier price.
    const priced: Listing['price'] =
      price && price !== 'negotiable'
        ? { kind: 'hourly', amountToman: price }
        : { kind: price ? 'negotiable' : 'free', amountToman: null }
    // Order matters: `...given` would replace a whole part with the few fields a scene names, so
    // each part is merged again after it. Lists are not merged; a given `days` replaces the old
    // one.
    hosts.save(uid, {
      ...before,
      ...given,
      whoIsHome: { ...before.whoIsHome, ...given.whoIsHome },
      home: { ...before.home, ...given.home },
      availability: { ...before.availability, ...given.availability },
      experience: { ...before.experience, ...given.experience },
      price: price === undefined ? before.price : priced,
    })
  }

  /** `groupOf` gives the care group, for a window that has got as far as one. */
  function window(
    seekerUid: string,
    hostUid: string,
    scene: WindowScene & { id?: string; startsAt?: string },
    groupOf: (window: CareWindow) => string | null = life.openGroup,
  ): CareWindow {
    // The default price applies only when none is given; null is kept and means the host has not
    // named one.
    const { status, priceToman = 300_000, hours = 3, markedDoneBy = 'seeker' } = scene
    const startsAt =
      scene.startsAt ??
      store.instant((scene.startsInHours ?? STARTS_IN_HOURS[status] ?? 48) * HOUR_MS)
    const after = (some: number) => new Date(Date.parse(startsAt) + some * HOUR_MS).toISOString()
    // Each scene begins as a request and is then moved straight to its status.
    const asked = life.request({
      id: scene.id ?? ground.random.id(),
      seekerUid,
      hostUid,
      personId: childIdOf(seekerUid),
      startsAt,
      endsAt: after(hours),
      note: scene.note ?? '',
      sections: scene.sections ?? SHAREABLE_SECTIONS,
      priceToman,
    })
    if (status === 'requested' || status === 'declined' || status === 'cancelled') {
      return life.change(asked, { status })
    }
    if (status === 'accepted' || status === 'awaiting_payment') {
      // A price of 0 or null leaves nothing to pay, so there is no payment to wait for.
      return life.change(asked, { status, payment: priceToman ? 'pending' : null })
    }
    // A confirmed window normally lies ahead, so its arrival is set to now; the others get three
    // minutes after the start.
    const arrival = status === 'confirmed' ? store.instant() : after(0.05)
    const isDone = status === 'completed_pending' || status === 'completed'
    const confirmed = life.change(asked, {
      status,
      payment: priceToman ? 'held' : null,
      conversationRef: groupOf(asked),
      arrivalReportedAt: scene.handover ? arrival : null,
      arrivalConfirmedAt: scene.handover === 'confirmed' ? arrival : null,
      markedDoneBy: isDone ? markedDoneBy : null,
    })
    // The window was given its held payment and conversation just above, so cancelling works on
    // one that had been paid for.
    if (status === 'refunded') return life.cancel(confirmed)
    if (status !== 'completed') return confirmed
    // The side that did not mark the care done confirms it, as of the end of the window rather
    // than now.
    return life.complete(confirmed, markedDoneBy === 'host' ? 'seeker' : 'host', after(hours))
  }

  return { childIdOf, fillProfile, family, listing, window }
}
