import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { createFamilies } from './families.ts'
import { hostPlaceOf } from './files.ts'
import { createHosts, type Verification } from './hosts.ts'
import { createWindowLife } from './life.ts'
import { createPlaces } from './places.ts'
import { createScenes, type FamilyScene, type ListingScene, type WindowScene } from './scenes.ts'
import { type CareWindow, createLumethStore, HOUR_MS, type Side } from './store.ts'

interface Upload {
  id: string
  filename: string
  contentType: string
  isPublic: number
  bytes: Uint8Array
}

/** Sets a scene of peer care in one call, and tells what is true afterwards. */
export function createLumethDriver(ground: Ground, { person }: DriverTools) {
  const { db } = ground
  const store = createLumethStore(ground)
  const scenes = createScenes(ground)
  const families = createFamilies(ground)
  const places = createPlaces(ground)
  const hosts = createHosts(ground)
  const life = createWindowLife(ground)
  const uidOf = (phone: string) => person(phone).uid
  const childIdOf = (phone: string) => scenes.childIdOf(uidOf(phone))

  function window(id: string): CareWindow {
    life.catchUp()
    const found = life.find(id)
    if (!found) throw new Error(`There is no window ${id}`)
    return found
  }

  function moveClock(hours: number): void {
    store.moveClock(Math.round(hours * HOUR_MS))
    life.catchUp()
  }

  /** Opted in and listed; the result is the child's id. */
  const family = (phone: string, scene?: FamilyScene) => scenes.family(uidOf(phone), scene)

  /** A listed family with a complete listing, of which the scene changes what it names. */
  function host(phone: string, scene?: ListingScene): string {
    family(phone)
    scenes.listing(uidOf(phone), scene)
    return uidOf(phone)
  }

  const peerCare = {
    family,
    host,
    /** Enough for being listed, without opting in. */
    fillProfile: (phone: string) => scenes.fillProfile(uidOf(phone)),
    optOut: (phone: string) => families.optOut(childIdOf(phone)),

    /** Makes the one a listed family and the other a host, unless they are so already. */
    addWindow(seeker: string, hostPhone: string, scene: WindowScene): CareWindow {
      family(seeker)
      if (!hosts.offerOf(uidOf(hostPhone))) host(hostPhone)
      return window(scenes.window(uidOf(seeker), uidOf(hostPhone), scene).id)
    },

    /** The seeded ones too; their care groups stay. */
    clearWindows: () => db.exec('DELETE FROM careWindows; DELETE FROM careRatings'),
    changeWindow: (id: string, changes: Partial<CareWindow>) => life.change(window(id), changes),
    rate: (id: string, side: Side, stars: number, text = '') =>
      life.rate(window(id), side, { stars, text }),

    /** Only peer care and its money follow; pages, sessions and chats keep their time. */
    moveClock,
    moveClockTo: (id: string, edge: 'startsAt' | 'endsAt') =>
      moveClock((Date.parse(window(id)[edge]) - Date.parse(store.instant())) / HOUR_MS),

    /** Decides on the documents that wait; where none do, as if some had been sent. */
    review(
      phone: string,
      kind: Verification['kind'],
      state: 'verified' | 'rejected',
      { reason, discretionary }: { reason?: string; discretionary?: boolean } = {},
    ): void {
      const waiting = hosts
        .verificationsOf(uidOf(phone))
        .find((one) => one.kind === kind && one.state === 'pending')
      const { id } = waiting ?? hosts.submit(uidOf(phone), kind, [])
      hosts.decide(id, { state, reason, discretionary: discretionary ? 1 : 0 })
    },

    window,
    windowsOf(phone: string): CareWindow[] {
      life.catchUp()
      return store.windowsWhere('? IN (hostUid, seekerUid)', uidOf(phone))
    },
    placeOf: (phone: string) => places.placeOf(childIdOf(phone)),
    linkBetween: (one: string, other: string) =>
      store.linkBetween(childIdOf(one), childIdOf(other)),
    listingOf: (phone: string) => hosts.listingOf(uidOf(phone)),
    verificationsOf: (phone: string) => hosts.verificationsOf(uidOf(phone)),
    reviewsOf: (phone: string) => hosts.reviewsOf(uidOf(phone)),
    reportedReviews: () =>
      db.all<{ ratingId: string; reason: string }>('SELECT * FROM careRatingReports'),

    /** A host's photos and documents as the storage holds them, the oldest first. */
    uploadsOf: (phone: string) =>
      db.all<Upload>(
        `SELECT id, filename, contentType, isPublic, bytes FROM attachments
         JOIN storedFiles ON attachmentId = id WHERE conversationId = ? ORDER BY storedFiles.rowid`,
        hostPlaceOf(uidOf(phone)),
      ),
  }

  return { peerCare }
}
