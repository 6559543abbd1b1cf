/*
 * Turns each peer care operation into one HTTP request and its answer into a checked record. A
 * method builds its URL from an encoded id, awaits the body through `raw` or `mapped`, and hands
 * it to a reader from `normalise.ts` or `care-card.ts`. Those readers fill gaps with defaults, so
 * an answer of the wrong shape has to be caught before or just after them, by `requiredRecord`,
 * `requiredList` or `identified`. The choice between `raw` and `mapped` decides which errors a
 * caller sees. The factory takes its HTTP client as an argument, and `lumethApi` is the instance
 * bound to the configured journey address.
 */
import { journeyListShapeError } from '#account/child/errors.ts'
import { journeyApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { statusOf } from '#core/http/failure.ts'
import type { HttpAnswer, HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import {
  fieldsOf,
  flagOf,
  listOf,
  numberOrNull,
  requiredRecord,
  textOf,
  textOrNull,
} from '#lib/readers.ts'
import { normaliseCareCard } from './care-card.ts'
import { throwLumethError } from './errors.ts'
import {
  normaliseCard,
  normaliseConnection,
  normaliseHistoryEntry,
  normaliseHost,
  normaliseListing,
  normaliseLocation,
  normaliseNeighbourhood,
  normaliseNote,
  normaliseOptIn,
  normaliseRequestResult,
  normaliseSharedProfile,
  normaliseVerification,
  normaliseWindow,
} from './normalise.ts'
import type {
  CareRequest,
  CareVerb,
  HostListingFields,
  HostVerification,
  LocationChoice,
} from './records.ts'

/**
 * Used when the answer to `nearby` has no readable radius.
 */
const DEFAULT_RADIUS_KM = 8

/** The answer's body; a failure stays that of the HTTP client. */
const raw = async (call: Promise<HttpAnswer<unknown>>) => (await call).data

/** The answer's body; a refusal becomes one of peer care's own errors. */
const mapped = (call: Promise<HttpAnswer<unknown>>) => raw(call).catch(throwLumethError)

/** Anything else than a list must not be drawn as "there are none". */
function requiredList<Entry>(data: unknown, what: string, read: (entry: unknown) => Entry | null) {
  // This has to come before `listOf`, which makes an empty list of anything that is not an array.
  // Entries that `read` turns into null are left out of the result.
  if (!Array.isArray(data)) throw journeyListShapeError(`${what} did not return a list`)
  return listOf(data, read)
}

/** Without its id, any answer would read as a window that has just been requested. */
function identified<Window extends { id: string }>(window: Window): Window {
  if (!window.id) throw journeyListShapeError('the answer is no care window')
  return window
}

/**
 * Takes a bare array as well as `{ windows: [...] }`. For any other shape the result is no array,
 * which `windows` reports as an error and `careHistory` reads as empty.
 */
const windowsIn = (data: unknown) => (Array.isArray(data) ? data : fieldsOf(data).windows)

/**
 * `baseUrl` must not end in a slash, since `/v1` is put straight after it.
 */
export function createLumethClient(baseUrl: string, http: HttpClient) {
  const v1 = `${baseUrl}/v1`
  // The id is encoded before anything is joined to it, so a slash or colon inside it cannot pass
  // for part of the route. For example, `a/b:c` becomes `a%2Fb%3Ac`, and a verb such as `:cancel`
  // added afterwards keeps its own colon.
  const person = (id: string) => `${v1}/persons/${pathSegment(id)}`
  const connection = (id: string) => `${v1}/lumeth/connections/${pathSegment(id)}`
  const rating = (id: string) => `${v1}/ratings/${pathSegment(id)}`
  const careWindow = (id: string) => `${v1}/care-windows/${pathSegment(id)}`

  // No method uses `this`, so each can be passed on by itself, as `ListView` does with
  // `lumethApi.myHost`. Keep it so when adding one.
  return {
    async neighbourhoods(city = 'tehran') {
      const data = await raw(http.get(`${v1}/geo/neighbourhoods`, { params: { city } }))
      // A neighbourhood without a key is left out and does not make the whole list fail.
      return requiredList(data, 'neighbourhoods', normaliseNeighbourhood)
    },

    async setLocation(personId: string, location: LocationChoice) {
      const data = await raw(http.put(`${person(personId)}/location`, location))
      return normaliseLocation(data)
    },

    async deleteLocation(personId: string): Promise<void> {
      await http.delete(`${person(personId)}/location`)
    },

    async lumeth(personId: string) {
      return normaliseOptIn(requiredRecord(await raw(http.get(`${person(personId)}/lumeth`))))
    },

    async setLumeth(personId: string, enabled: boolean) {
      const data = await raw(http.put(`${person(personId)}/lumeth`, { enabled }))
      // Without `requiredRecord` an empty answer would read as `enabled: false`, and turning the
      // feature off would seem confirmed when nothing was said.
      return normaliseOptIn(requiredRecord(data))
    },

    async nearby(hostsOnly: boolean) {
      const data = await mapped(http.get(`${v1}/lumeth/nearby`, { params: { hostsOnly } }))
      const { radiusKm, widened, cards } = fieldsOf(data)
      // Only the cards are required. `{ cards: [] }` is a true "nobody nearby", and it comes back
      // with a radius of 8 and `widened` false.
      if (!Array.isArray(cards)) throw journeyListShapeError('nearby returned no cards array')
      return {
        radiusKm: numberOrNull(radiusKm) ?? DEFAULT_RADIUS_KM,
        /** Few families are close, so the service has looked further. */
        widened: flagOf(widened),
        cards: listOf(cards, normaliseCard),
      }
    },

    /** `personId` is the other family's child. */
    async requestConnection(personId: string) {
      const { id, status } = requiredRecord(
        await mapped(http.post(`${v1}/lumeth/connections`, { personId })),
      )
      return { id: textOf(id), status: textOrNull(status) ?? 'requested' }
    },

    // Being `async`, this turns an error thrown while the URL is built into a rejection, so
    // callers need to handle failure in one way only.
    async acceptConnection(connectionId: string): Promise<void> {
      await http.post(`${connection(connectionId)}:accept`)
    },

    async declineConnection(connectionId: string): Promise<void> {
      await http.post(`${connection(connectionId)}:decline`)
    },

    async connections() {
      const data = await raw(http.get(`${v1}/lumeth/connections`))
      return requiredList(data, 'connections', normaliseConnection)
    },

    async sharedProfile(personId: string) {
      const url = `${v1}/lumeth/persons/${pathSegment(personId)}/shared-profile`
      return normaliseSharedProfile(requiredRecord(await mapped(http.get(url))))
    },

    /** Null for whoever has no listing. */
    async myHost() {
      const data = await raw(http.get(`${v1}/me/host`)).catch((failure: unknown) => {
        // On a 404 the handler returns nothing, so `data` is undefined and the method ends with
        // null. Every other failure is thrown again, so that an outage does not look like having
        // no listing.
        if (statusOf(failure) !== 404) throw failure
      })
      return data ? normaliseListing(requiredRecord(data)) : null
    },

    /** What the service makes itself, "complete" and the badges, is never sent back to it. */
    async saveHost(listing: HostListingFields) {
      // The fields are named one by one because a full `HostListing` also fits this type, and
      // spreading it would carry `complete` and `verified` along. The annotation makes the type
      // checker report a field that is added to the type but forgotten here. Nested objects go out
      // as they are.
      const body: HostListingFields = {
        whoIsHome: listing.whoIsHome,
        home: listing.home,
        availability: listing.availability,
        experience: listing.experience,
        education: listing.education,
        canHandle: listing.canHandle,
        cannotHandle: listing.cannotHandle,
        price: listing.price,
        about: listing.about,
        listingPaused: listing.listingPaused,
      }
      return normaliseListing(requiredRecord(await raw(http.put(`${v1}/me/host`, body))))
    },

    async host(uid: string) {
      const data = await mapped(http.get(`${v1}/hosts/${pathSegment(uid)}`))
      // The uid that was asked for is passed along to fill in when the answer does not name one.
      return normaliseHost(requiredRecord(data), uid)
    },

    async submitVerification(kind: HostVerification['kind'], documentRefs: string[]) {
      const data = await raw(http.post(`${v1}/me/host/verification`, { kind, documentRefs }))
      return normaliseVerification(requiredRecord(data))
    },

    async verifications() {
      const data = await raw(http.get(`${v1}/me/host/verification`))
      return requiredList(data, 'verifications', normaliseVerification)
    },

    async rateWindow(windowId: string, stars: number, text: string): Promise<void> {
      await mapped(http.post(`${careWindow(windowId)}/ratings`, { stars, text }))
    },

    async replyToRating(ratingId: string, text: string): Promise<void> {
      await mapped(http.post(`${rating(ratingId)}:reply`, { text }))
    },

    async reportRating(ratingId: string, reason: string): Promise<void> {
      await http.post(`${rating(ratingId)}:report`, { reason })
    },

    async requestWindow(request: CareRequest) {
      const data = await mapped(http.post(`${v1}/care-windows`, request))
      // `requiredRecord` is not needed here, because an empty body yields no id and `identified`
      // rejects it as well.
      return identified(normaliseRequestResult(data))
    },

    async windows() {
      const data = await raw(http.get(`${v1}/care-windows`))
      return requiredList(windowsIn(data), 'care windows', normaliseWindow)
    },

    async window(windowId: string) {
      return identified(normaliseWindow(await mapped(http.get(careWindow(windowId)))))
    },

    // Resolves with nothing, so a caller who needs the new status has to read the window again.
    // When no body is given an empty object is posted.
    async act(
      windowId: string,
      verb: CareVerb,
      body: { priceToman?: number; reason?: string } = {},
    ): Promise<void> {
      await mapped(http.post(`${careWindow(windowId)}:${verb}`, body))
    },

    /** The family's report and the host's confirmation alike: the service knows who calls. */
    async reportArrival(windowId: string) {
      return normaliseWindow(
        await mapped(http.post(`${careWindow(windowId)}/handover:arrival`, {})),
      )
    },

    async careHistory(personId: string) {
      const data = await mapped(http.get(`${person(personId)}/care-history`))
      // Only the shape is forgiven: an answer without a list gives an empty history, but a failed
      // request still rejects.
      return listOf(windowsIn(data), normaliseHistoryEntry)
    },

    async compatibility(windowId: string) {
      const data = await raw(http.get(`${careWindow(windowId)}/compatibility`))
      // Notes are read as leniently as the history: an answer without them gives an empty list.
      return listOf(fieldsOf(data).notes, normaliseNote)
    },

    async careCard(windowId: string) {
      const data = await mapped(http.get(`${careWindow(windowId)}/care-card`))
      // An empty answer must fail here, because even `{}` reads as a complete card whose
      // `medicationStatus` is 'unknown'.
      return normaliseCareCard(requiredRecord(data))
    },
  }
}

export type LumethClient = ReturnType<typeof createLumethClient>

export const lumethApi = createLumethClient(journeyApiBaseUrl, apiClient)
