/*
 * Turns calls about a child, the profile, medicines and photos into requests, and their answers
 * into normalised records. Each method builds its address from encoded segments, starts one
 * request and passes the promise on: to `read` or `readList` when the answer is wanted, to `done`
 * when it is not. `conflictAs` comes in between where a 409 has a meaning of its own. Nothing is
 * remembered between calls, and the HTTP client and the clock come from the caller, who thereby
 * decides whose session is used and what time it is.
 */
import { madeFrom, statusOf } from '#core/http/failure.ts'
import type { HttpAnswer, HttpClient } from '#core/http/http-client.ts'
import type { Clock } from '#core/page/clock.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf } from '#lib/readers.ts'
import {
  journeyListShapeError,
  MedicationsPresentError,
  PersonExistsError,
  PhotoLimitError,
} from './errors.ts'
import {
  normaliseAbilities,
  normaliseFactsheet,
  normaliseItemHistory,
  normaliseMedication,
  normaliseMedicationStatus,
  normaliseOverview,
  normaliseOwnPerson,
  normalisePerson,
  normalisePersonPhoto,
  normaliseProfileItem,
  normaliseRecognition,
  normaliseReminder,
  normaliseSuggestion,
} from './normalise.ts'
import type {
  MedicationChanges,
  MedicationReminder,
  NewMedication,
  NewPerson,
  NewProfileItem,
  NewSchedule,
  PersonChanges,
  Talks,
} from './records.ts'

/**
 * A request already under way: the helpers wait for it and cannot start it again.
 */
type Call = Promise<HttpAnswer<unknown>>
type Normalise<Result> = (raw: unknown) => Result

/**
 * A failed request rejects before `normalise` runs, so normalisers see bodies of successful
 * answers alone.
 */
const read = async <Result>(call: Call, normalise: Normalise<Result>) =>
  normalise((await call).data)

/** Anything but a list is a failure: drawn as an empty one, it would say "no medicines". */
const readList = <Result>(call: Call, normalise: Normalise<Result>, what: string) =>
  call.then(({ data: raw }) => {
    if (!Array.isArray(raw)) throw journeyListShapeError(`${what} did not return a list`)
    // `map` passes the index as a second argument, so a normaliser that takes one, like
    // `normaliseRecognition`, must be wrapped before it is given to a list.
    return raw.map(normalise)
  })

/**
 * Drops the answer but still waits, so that a failure reaches the caller.
 */
async function done(call: Call): Promise<void> {
  await call
}

/**
 * Takes the class and not an instance, so an error is made when a conflict happens. Its
 * constructor must work without arguments.
 */
const conflictAs = (Conflict: new () => Error, call: Call) =>
  call.catch((error: unknown) => {
    // A 409 to `addPhoto` becomes a `PhotoLimitError`, while a 422 to the same call is thrown on
    // as it came.
    throw statusOf(error) === 409 ? madeFrom(error, new Conflict()) : error
  })

/** The journey service. Its writes carry no identity, so nothing is repeated here. */
export function createJourneyClient(base: string, http: HttpClient, clock: Clock) {
  // `pathSegment` keeps an id within its own segment and throws for one such as "..". The methods
  // below are async, so that this throw becomes a rejection like any other failure.
  const person = (id: string) => `${base}/v1/persons/${pathSegment(id)}`
  const item = (id: string) => `${base}/v1/profile-items/${pathSegment(id)}`
  const medication = (id: string) => `${base}/v1/medications/${pathSegment(id)}`
  const photo = (personId: string, id: string) => `${person(personId)}/photos/${pathSegment(id)}`
  // Reads the clock at each call and gives the time in UTC, as ISO text.
  const now = () => new Date(clock.now()).toISOString()

  return {
    /** The account's own child comes first. */
    myPersons: async () =>
      read(http.get(`${base}/v1/persons/me`), (raw) => {
        const { persons } = fieldsOf(raw)
        // An empty array passes and means an account without children; a missing one does not.
        if (Array.isArray(persons)) return persons.map(normaliseOwnPerson)
        throw journeyListShapeError('/v1/persons/me returned no persons array')
      }),
    createPerson: async (body: NewPerson) =>
      read(conflictAs(PersonExistsError, http.post(`${base}/v1/persons`, body)), normalisePerson),
    updatePerson: async (personId: string, changes: PersonChanges) =>
      read(http.patch(person(personId), changes), normalisePerson),
    // The answer may hold the abilities in a field of their own or be the abilities itself, so
    // both shapes are read.
    updateAbilities: async (personId: string, changes: { talks: Talks }) =>
      read(http.patch(person(personId), changes), (raw) =>
        normaliseAbilities(fieldsOf(raw).abilities ?? raw),
      ),

    profileOverview: async (personId: string) =>
      read(http.get(`${person(personId)}/profile`), normaliseOverview),
    sectionItems: async (personId: string, sectionKey: string) =>
      readList(
        http.get(`${person(personId)}/profile/${pathSegment(sectionKey)}/items`),
        normaliseProfileItem,
        'section items',
      ),
    addProfileItem: async (personId: string, body: NewProfileItem) =>
      read(http.post(`${person(personId)}/profile-items`, body), normaliseProfileItem),
    updateProfileItem: async (itemId: string, body: { value: string; label?: string }) =>
      read(http.patch(item(itemId), body), normaliseProfileItem),
    removeProfileItem: async (itemId: string) => done(http.delete(item(itemId))),
    itemHistory: async (itemId: string) =>
      read(http.get(`${item(itemId)}/history`), normaliseItemHistory),
    factSuggestions: async (personId: string) =>
      readList(
        http.get(`${person(personId)}/fact-suggestions`),
        normaliseSuggestion,
        'fact suggestions',
      ),
    // The verb follows the encoded id after a plain colon, which must stay outside `pathSegment`.
    // The other actions with a colon are built in the same way.
    answerSuggestion: async (suggestionId: string, verb: 'accept' | 'decline') =>
      done(http.post(`${base}/v1/fact-suggestions/${pathSegment(suggestionId)}:${verb}`)),

    // The reference that was sent goes to the normaliser too, and stands in when the answer names
    // none.
    recogniseMedication: async (personId: string, photoRef: string) =>
      read(http.post(`${person(personId)}/medications:recognise`, { photoRef }), (raw) =>
        normaliseRecognition(raw, photoRef),
      ),
    medications: async (personId: string) =>
      readList(http.get(`${person(personId)}/medications`), normaliseMedication, 'medications'),
    createMedication: async (personId: string, body: NewMedication) =>
      read(http.post(`${person(personId)}/medications`, body), normaliseMedication),
    patchMedication: async (medicationId: string, changes: MedicationChanges) =>
      read(http.patch(medication(medicationId), changes), normaliseMedication),
    setSchedule: async (medicationId: string, schedule: NewSchedule) =>
      read(http.put(`${medication(medicationId)}/schedule`, schedule), normaliseMedication),
    // The default is worked out at each call, so leaving out `occurredAt` means the present
    // moment. An earlier time can be passed for something that happened before it was entered.
    setMedicationState: async (
      medicationId: string,
      verb: 'pause' | 'resume' | 'stop',
      occurredAt = now(),
    ) =>
      read(http.post(`${medication(medicationId)}:${verb}`, { occurredAt }), normaliseMedication),

    reminder: async (medicationId: string) =>
      read(http.get(`${medication(medicationId)}/reminder`), normaliseReminder),
    /** The answer names no times; `reminder` has them. */
    setReminder: async (medicationId: string, enabled: boolean): Promise<MedicationReminder> =>
      read(http.put(`${medication(medicationId)}/reminder`, { enabled }), (raw) => ({
        ...normaliseReminder(raw),
        following: null,
        pending: null,
      })),
    adoptSchedule: async (medicationId: string) =>
      done(http.post(`${medication(medicationId)}/reminder:adopt-schedule`)),

    medicationStatus: async (personId: string) =>
      read(http.get(`${person(personId)}/medications/status`), normaliseMedicationStatus),
    // Refused with a `MedicationsPresentError` while medicines are listed. The conflict is
    // translated before `read` waits for the answer, so the normaliser never sees it.
    declareNoMedication: async (personId: string) =>
      read(
        conflictAs(
          MedicationsPresentError,
          http.post(`${person(personId)}/medications:declare-none`, { occurredAt: now() }),
        ),
        normaliseMedicationStatus,
      ),
    clearNoMedication: async (personId: string) =>
      read(
        http.post(`${person(personId)}/medications:clear-none`, { occurredAt: now() }),
        normaliseMedicationStatus,
      ),

    factsheet: async (personId: string) =>
      read(
        http.get(`${person(personId)}/factsheet`, { params: { mode: 'current' } }),
        normaliseFactsheet,
      ),
    factsheetPreview: async (personId: string) =>
      read(http.post(`${person(personId)}/factsheet:share-preview`, {}), normaliseFactsheet),

    photos: async (personId: string) =>
      readList(http.get(`${person(personId)}/photos`), normalisePersonPhoto, 'photos'),
    addPhoto: async (personId: string, photoRef: string) =>
      read(
        conflictAs(PhotoLimitError, http.post(`${person(personId)}/photos`, { photoRef })),
        normalisePersonPhoto,
      ),
    // The answer is dropped, so the caller has to read `photos` again to see which photo is main.
    setMainPhoto: async (personId: string, photoId: string) =>
      done(http.put(`${photo(personId, photoId)}:main`)),
    /** Takes every photo of the gallery, in the new order. */
    orderPhotos: async (personId: string, ids: readonly string[]) =>
      done(http.put(`${person(personId)}/photos:order`, { ids })),
    deletePhoto: async (personId: string, photoId: string) =>
      done(http.delete(photo(personId, photoId))),
  }
}

/**
 * Taken from the factory, so a method added or changed there changes this type as well.
 */
export type JourneyClient = ReturnType<typeof createJourneyClient>
