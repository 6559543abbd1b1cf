/*
 * Runs the journey client against a lab of the services, so that calls pass through
 * `createHttpClient` and the client's normalising before a test sees the result. The clock, the
 * lab, a signed-in client and one child's id are made anew before each test, so no test rests on
 * what another wrote. Tests act through `api` or `as`, and use `lab.driver` to read the stored
 * truth, plant data or fault a call. The last group feeds made-up bodies to show what the client
 * makes of malformed answers.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { wasRefused } from '#core/http/failure.ts'
import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, SARA } from '../../../services/testing/people.ts'
import { MedicationsPresentError, PersonExistsError, PhotoLimitError } from './errors.ts'
import { createJourneyClient, type JourneyClient } from './journey-client.ts'
import { childRefFor, maxPersonPhotos } from './records.ts'

let clock: FakeClock
let lab: Lab
let api: JourneyClient
let nika: string

/**
 * Opens a tab on a device of its own and hands it the tokens of a fresh sign-in, so that several
 * people can act in one test without sharing a session.
 */
function httpOf(phone: string) {
  const tab = createFakeDevice(lab.fetch, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token } = lab.driver.signIn(phone)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  return createHttpClient(lab.fetch, tab, clock)
}

/**
 * Signs in again at each use; a test with several calls for one person can hold on to the client.
 */
const as = (phone: string) =>
  createJourneyClient(lab.config.journeyApiBaseUrl, httpOf(phone), clock)
/**
 * Turns a rejection into a value to compare. A call that succeeds still fails the test:
 * `expect.unreachable` throws in the first handler, and the second handler of the same `then` does
 * not catch that.
 */
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable(),
    (error: unknown) => error,
  )
/**
 * The pattern matches any path that is not empty, so the call to be tested must be the next one
 * made.
 */
const answerNext = (body: unknown) => lab.driver.fault({ path: /./, answer: { status: 200, body } })
/**
 * Made for one or two times of day: whatever is not a single time is called "twice".
 */
const times = (...at: string[]) => ({
  amountPerDose: '1',
  frequency: at.length === 1 ? 'once' : 'twice',
  times: at,
  timezone: 'Asia/Tehran',
})

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  api = as(MARYAM)
  nika = lab.driver.child(MARYAM).id
})

// A complaint of the lab fails a test whose own expectations all held, so it is checked before the
// lab closes.
afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

describe('a child', () => {
  it('is created once, and corrected', async () => {
    const sara = as(SARA)
    const child = {
      firstName: 'Ava',
      lastName: 'K',
      dateOfBirth: '2019-03-21',
      sex: 'girl',
    } as const
    expect(await sara.myPersons()).toEqual([])
    const { id } = await sara.createPerson(child)
    // Another first name does not make another child here: the second request is still answered as
    // a conflict.
    const second = await failureOf(sara.createPerson({ ...child, firstName: 'Other' }))
    expect(second).toBeInstanceOf(PersonExistsError)

    await sara.updatePerson(id, { lastName: 'Kaviani' })
    expect(await sara.updateAbilities(id, { talks: 'no_words' })).toMatchObject({
      talks: 'no_words',
    })
    // The list must have exactly one entry, which also proves that the refused child was not
    // added.
    expect(await sara.myPersons()).toMatchObject([
      { ...child, id, lastName: 'Kaviani', capacity: 'guardian' },
    ])
    expect((await sara.profileOverview(id)).abilities.talksRecordedBy).toBe('family')
  })

  it('is reached by both parents, and by nobody else', async () => {
    expect(await as(AMIR).myPersons()).toMatchObject([{ id: nika, ageYears: 6 }])
    const truth = lab.driver.child(MARYAM)
    const [{ id: photo = '', photoRef = '' } = {}] = truth.photos()
    const stranger = as(ELHAM)
    const arad = lab.driver.child(ELHAM).id
    const attachments = `${lab.config.uploaderBaseUrl}/attachments`
    // The upload names the other family's child as its conversation, which is what has to be
    // refused.
    const upload = { conversationId: childRefFor(nika), contentType: 'a/b', size: 1, filename: 'a' }
    // The order matters, since the statuses below are matched by position. The first five reach
    // for what belongs to another family, or for its photo under the stranger's own child, and
    // find nothing (404). Adding a foreign photo reference to the own child is 422, and the two
    // calls to the uploader are 403.
    const attempts = [
      stranger.factsheet(nika),
      stranger.setMedicationState(truth.medication('Melatonin').id, 'stop'),
      stranger.itemHistory(truth.items('calms')[0]?.id ?? ''),
      stranger.answerSuggestion(truth.suggestions()[0]?.id ?? '', 'accept'),
      stranger.deletePhoto(arad, photo),
      stranger.addPhoto(arad, photoRef),
      httpOf(ELHAM).get(`${attachments}/${photoRef}/download-url`),
      httpOf(ELHAM).post(`${attachments}/init`, upload),
    ]
    expect(await Promise.all(attempts.map(failureOf))).toMatchObject(
      [404, 404, 404, 404, 404, 422, 403, 403].map((status) => ({ response: { status } })),
    )
  })
})

describe('the profile', () => {
  // Items in a person's own words have no choice key and drop out of this list.
  const held = async (sectionKey: string) =>
    (await api.sectionItems(nika, sectionKey)).flatMap(({ choiceKey }) => choiceKey ?? [])

  it.each([
    ['bothers', 'sudden_sounds', ['loud_sounds']],
    ['likes', 'eats_most_foods', ['very_selective']],
    ['does_alone', 'eats_with_help', ['eats_alone']],
    ['likes', 'trains', []],
  ])('in %s, lets %s displace %j', async (sectionKey, choiceKey, displaced: string[]) => {
    // Read before the new choice is added. The expected list is what was held, less the displaced
    // keys, with the new key at the end; "trains" displaces nothing, so there the whole list
    // stays.
    const kept = (await held(sectionKey)).filter((key) => !displaced.includes(key))
    await api.addProfileItem(nika, { sectionKey, choiceKey })
    expect(await held(sectionKey)).toEqual([...kept, choiceKey])
  })

  it('displaces in both directions', async () => {
    // The first round puts "sudden_sounds" in the place of "loud_sounds", the second reverses it.
    // "loud_sounds" therefore ends up last, behind the two choices that neither round touched.
    for (const choiceKey of ['sudden_sounds', 'loud_sounds']) {
      await api.addProfileItem(nika, { sectionKey: 'bothers', choiceKey })
    }
    expect(await held('bothers')).toEqual(['crowds', 'plan_change', 'loud_sounds'])
  })

  it('refuses a choice that is held under its former key, and a retired one', async () => {
    // Planted through the driver, so that the child holds the former key "epilepsy" when
    // "seizures" is tried.
    lab.driver.child(MARYAM).addItem({ sectionKey: 'watch_out', choiceKey: 'epilepsy' })
    const arad = lab.driver.child(ELHAM).id
    // Functions rather than promises, so that the second request starts after the first has been
    // checked.
    for (const attempt of [
      () => api.addProfileItem(nika, { sectionKey: 'watch_out', choiceKey: 'seizures' }),
      () => as(ELHAM).addProfileItem(arad, { sectionKey: 'day_and_night', choiceKey: 'naps' }),
    ]) {
      expect(await failureOf(attempt())).toMatchObject({ response: { status: 409 } })
    }
  })

  it('keeps what own words said before, and counts their section while they stand', async () => {
    const answered = async () => (await api.profileOverview(nika)).coverage.sectionsAnswered
    const { id } = await api.addProfileItem(nika, {
      sectionKey: 'watch_out',
      label: 'Nuts 🥜',
      value: 'a',
    })
    // The other parent makes this edit, so that the history has two different recorders to tell
    // apart.
    await as(AMIR).updateProfileItem(id, { value: 'b' })
    await api.updateProfileItem(id, { value: 'c', label: 'Peanuts' })
    // Earlier versions come newest first, each with the label and the recorder it had. The label
    // changed with the last edit, so both "b" and "a" still stand under the old one.
    expect(await api.itemHistory(id)).toMatchObject({
      current: { label: 'Peanuts', value: 'c', choiceKey: null },
      previous: [
        { label: 'Nuts 🥜', value: 'b', recordedBy: 'امیر صبوری' },
        { label: 'Nuts 🥜', value: 'a', recordedBy: 'مریم کاویانی' },
      ],
    })
    // The item is the sole answer of its section: with it 8 sections count as answered, and after
    // its removal 7.
    expect(await answered()).toBe(8)
    await api.removeProfileItem(id)
    expect(await answered()).toBe(7)
  })

  it.each([
    ['accept', ['Runs off']],
    ['decline', []],
  ] as const)('answers a suggestion: %s', async (verb, values) => {
    const id = lab.driver
      .child(MARYAM)
      .suggest({ sectionKey: 'watch_out', label: 'x', value: 'Runs off' })
    await api.answerSuggestion(id, verb)
    // Either answer takes the suggestion off the list; the next line shows that accepting alone
    // leaves an item behind.
    expect((await api.factSuggestions(nika)).map((one) => one.id)).not.toContain(id)
    expect((await api.sectionItems(nika, 'watch_out')).map(({ value }) => value)).toEqual(values)
  })
})

describe('a medicine', () => {
  const startedAt = '2025-01-01T08:00:00.000Z'

  it('is reminded of at the old times until the new ones are adopted', async () => {
    const { id } = await api.createMedication(nika, {
      name: 'Iron',
      startedAt,
      schedule: times('08:00'),
    })
    // `following` is null because the client fills it in for this call, not because the reminder
    // has no times.
    expect(await api.setReminder(id, true)).toMatchObject({ enabled: true, following: null })
    // The new schedule is current at once, while the reminder goes on with 08:00 and holds 09:00
    // and 21:00 as pending until `adoptSchedule`.
    expect(await api.setSchedule(id, times('09:00', '21:00'))).toMatchObject({
      currentSchedule: { times: ['09:00', '21:00'], supersededAt: null },
      supersededSchedules: [{ times: ['08:00'], supersededAt: expect.any(String) }],
      reminder: { enabled: true, hasPendingSchedule: true },
    })
    expect(await api.reminder(id)).toMatchObject({
      followingSupersededSchedule: true,
      following: { times: ['08:00'] },
      pending: { times: ['09:00', '21:00'] },
    })
    await api.adoptSchedule(id)
    expect(await api.reminder(id)).toMatchObject({
      followingSupersededSchedule: false,
      following: { times: ['09:00', '21:00'] },
      pending: null,
    })
  })

  it('rests with its reminder during a pause, and is stopped for good', async () => {
    const { id } = lab.driver.child(MARYAM).medication('Risperidone')
    expect((await api.setMedicationState(id, 'pause')).reminder.enabled).toBe(false)
    expect((await api.factsheet(nika)).current.medications[0]?.state).toBe('paused')
    expect((await api.setMedicationState(id, 'resume')).reminder.enabled).toBe(true)
    // An empty note is a value to be saved, and the strength, which the change does not name,
    // stays as it was.
    expect(await api.patchMedication(id, { note: '' })).toMatchObject({
      note: '',
      strength: '1 mg/ml',
    })
    // The time passed in replaces the clock's and comes back as the end of the medicine.
    expect(await api.setMedicationState(id, 'stop', startedAt)).toMatchObject({
      endedAt: startedAt,
    })
    expect(wasRefused(await failureOf(api.setMedicationState(id, 'resume')))).toBe(true)
    // The stopped medicine has left the current ones, so the other is the single entry.
    expect(await api.factsheetPreview(nika)).toMatchObject({
      preview: true,
      current: { medications: [{ name: 'Melatonin' }] },
    })
  })

  it('and the word that there is none never stand together', async () => {
    expect(await failureOf(api.declareNoMedication(nika))).toBeInstanceOf(MedicationsPresentError)
    // Stopping is enough to allow the declaration; the medicines need not be deleted.
    for (const { id } of await api.medications(nika)) await api.setMedicationState(id, 'stop')
    expect((await api.declareNoMedication(nika)).takesMedication).toBe(false)
    expect((await api.factsheet(nika)).medicationStatus).toBe('none_declared')
    // Withdrawing the word gives null, meaning unknown, and not true.
    expect((await api.clearNoMedication(nika)).takesMedication).toBeNull()
    await api.declareNoMedication(nika)
    await api.createMedication(nika, { name: 'Iron', startedAt, asNeeded: true })
    // A new medicine cancels the declaration by itself, and the status goes back to null here too.
    expect((await api.medicationStatus(nika)).takesMedication).toBeNull()
  })

  it.each([
    [{ lose: 'answer' }, false],
    [{ answer: { status: 504 } }, false],
    [{ answer: { status: 408 } }, false],
    [{ answer: { status: 422 } }, true],
    [{ answer: { status: 503, body: { code: 'NOT_ON_LAB' } } }, true],
  ] as const)('is known not to be saved after %j: %s', async (fault, refused) => {
    // A lost answer, a 504 and a 408 leave open whether the medicine was saved, so they do not
    // count as refusals. A 422 does, and so does a 503 whose body carries this code.
    lab.driver.fault({ path: '/medications', ...fault })
    const failure = await failureOf(api.createMedication(nika, { name: 'Iron', startedAt }))
    expect(wasRefused(failure)).toBe(refused)
  })
})

it('keeps a gallery in order, with one main photo and no more than ten', async () => {
  const [first = '', second = '', third = ''] = (await api.photos(nika)).map(({ id }) => id)
  // The order becomes third, first, second, so making the second one main sets the flag in the
  // last place. Once that photo is deleted, the one now in front takes over as main.
  await api.orderPhotos(nika, [third, first, second])
  await api.setMainPhoto(nika, second)
  expect((await api.photos(nika)).map(({ isMain }) => isMain)).toEqual([false, false, true])
  await api.deletePhoto(nika, second)
  const left = await api.photos(nika)
  expect(left).toMatchObject([
    { id: third, isMain: true },
    { id: first, isMain: false },
  ])

  // Two photos are left, so with a limit of ten this adds seven and makes nine. The next one is
  // the tenth and fits; the one after it is refused.
  lab.driver.child(MARYAM).addPhotos(maxPersonPhotos - 3)
  const addOne = () => api.addPhoto(nika, left[0]?.photoRef ?? '')
  expect(await addOne()).toMatchObject({ isMain: false })
  expect(await failureOf(addOne())).toBeInstanceOf(PhotoLimitError)
})

describe('what a service should not send', () => {
  it.each([
    ['myPersons', '/v1/persons/me returned no persons array'],
    ['sectionItems', 'section items did not return a list'],
    ['factSuggestions', 'fact suggestions did not return a list'],
    ['medications', 'medications did not return a list'],
    ['photos', 'photos did not return a list'],
  ] as const)('is no empty list to %s', async (operation, message) => {
    // An object without any fields is a successful answer, so the failure has to come from the
    // client's own check of the shape.
    answerNext({})
    await expect(api[operation](nika, 'calms')).rejects.toThrow(`journey: ${message}`)
  })

  it('is left out of an overview', async () => {
    // Entries lose what cannot be read: the number goes from `excludes`, which disappears
    // altogether when nothing is left in it, and the null entry is dropped.
    const catalog = [
      { key: 'a', excludes: [1, 'b'], retired: false },
      { key: 'b', excludes: [1] },
      null,
    ]
    answerNext({
      sections: [{ key: 'calms', answered: 'yes', groups: {}, catalog }],
      abilities: { talks: 'many', helpNeeded: 'always', talksRecordedBy: 'center' },
      coverage: { sectionsAnswered: 0 },
    })
    // Strict equality matters here, as a field that should have been left out would pass
    // `toMatchObject`. "many" is no known value and becomes null, "yes" and "center" vanish, and
    // missing counts become 0.
    expect(await api.profileOverview(nika)).toStrictEqual({
      sections: [
        {
          key: 'calms',
          name: '',
          orderIndex: 0,
          itemCount: 0,
          exclusiveGroups: false,
          catalog: [
            { key: 'a', group: null, excludes: ['b'] },
            { key: 'b', group: null },
          ],
        },
      ],
      abilities: { talks: null, helpNeeded: 'always', recordedAt: null },
      coverage: { sectionsWithItems: 0, sectionsTotal: 0, sectionsAnswered: 0, note: '' },
    })
  })

  it.each<[unknown, () => Promise<unknown>, object]>([
    [
      { persons: [{ sex: 'x', capacity: 'x' }] },
      () => api.myPersons(),
      [{ sex: 'boy', capacity: null }],
    ],
    [
      { talks: 'no_words' },
      () => api.updateAbilities(nika, { talks: 'no_words' }),
      { talks: 'no_words' },
    ],
    [{ takesMedication: true }, () => api.medicationStatus(nika), { takesMedication: null }],
    [{ current: { medications: [{}] } }, () => api.factsheet(nika), { medicationStatus: 'listed' }],
    [{}, () => api.factsheet(nika), { medicationStatus: 'unknown' }],
    [[{ id: 12, isMain: 'true' }], () => api.photos(nika), [{ id: '12', isMain: false }]],
    [
      { outcome: 'maybe', candidates: [{ name: 'Iron' }] },
      () => api.recogniseMedication(nika, 'sent'),
      { outcome: 'unreadable', photoRef: 'sent', candidates: [{ tier: 'uncertain' }] },
    ],
  ])('is read with care: %j', async (body, call, record) => {
    // Each row gives the body, the call that reads it and the part of the record to expect. The
    // number 12 becomes the text "12", for example, and the text "true" does not count as true.
    answerNext(body)
    expect(await call()).toMatchObject(record)
  })

  it('cannot lead a call to another address', async () => {
    // The slash is encoded, so the whole text stays one segment below the profile items. A bare
    // ".." has nothing to encode and is refused with a RangeError before any request.
    const beside = api.removeProfileItem(`../persons/${nika}/photos/x`)
    expect(await failureOf(beside)).toMatchObject({
      message: expect.stringContaining('..%2Fpersons'),
    })
    await expect(api.deletePhoto(nika, '..')).rejects.toThrow(RangeError)
  })
})
