import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { answeredStatusOf } from '#core/http/failure.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, PARVIN, REZA, SARA } from '../../../services/testing/people.ts'
import { formatCareCode } from '../code.ts'
import { httpOnLab } from '../testing/http-on-lab.ts'
import { createFamilyCareClient, createPractitionerCareClient } from './clients.ts'
import { type CareError, careErrorText } from './errors.ts'
import { type CareAccess, type CareChild, DEFAULT_CARE_ACCESS } from './records.ts'

const MINUTE = 60_000
const WRONG = 'AAAAAAAA'

let clock: FakeClock
let lab: Lab
let nika: CareChild

const family = (phone = MARYAM) =>
  createFamilyCareClient(lab.config.authBaseUrl, httpOnLab(lab, clock, phone, 'family'))
const practitioner = (phone = REZA) =>
  createPractitionerCareClient(lab.config.authBaseUrl, httpOnLab(lab, clock, phone, 'practitioner'))
const answerNext = (status: number, body?: unknown) =>
  lab.driver.fault({ path: /care-/, answer: { status, body } })
const failureOf = (call: Promise<unknown>) =>
  call.then(
    () => null,
    (failure: CareError) => ({ code: failure.code, status: answeredStatusOf(failure) }),
  )

function verify(phone: string): void {
  lab.driver.submitLicence(phone)
  lab.driver.letStaffWork()
}

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  const client = lab.driver.care.clientsOf(ELHAM).find(({ name }) => name === 'نیکا')
  nika = { childRef: client?.childRef as CareChild['childRef'], displayName: ' نیکا ' }
  verify(REZA)
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

describe('against the service', () => {
  it('connects by the code of a family, until either guardian ends it', async () => {
    const label = 'گ'.repeat(40)
    const access: CareAccess = { level: 'log', branches: ['motor'], label }
    const { code } = await family().issue(nika, { ...access, label: ` ${label}بیشتر` })
    const typed = formatCareCode(code ?? '').toLowerCase()
    expect(await family().openInvites()).toMatchObject([{ code, access }])
    expect(await practitioner().preview(typed)).toMatchObject({ childDisplayName: 'نیکا', access })

    const connection = await practitioner().redeem(typed)
    expect(connection).toMatchObject({ status: 'active', childRef: nika.childRef, access })
    expect(await practitioner().activeConnections()).toEqual([connection])
    expect(await family().connections(nika.childRef)).toContainEqual(connection)
    expect(await family().openInvites()).toEqual([])

    const notFound = { code: 'CARE_CONNECTION_NOT_FOUND' }
    await expect(family(SARA).revoke(connection.id)).rejects.toMatchObject(notFound)
    await expect(practitioner(ELHAM).leave(connection.id)).rejects.toMatchObject(notFound)
    await family(AMIR).revoke(connection.id)
    expect(await practitioner().activeConnections()).toEqual([])
    expect(await practitioner().endedConnections()).toMatchObject([
      { id: connection.id, endReason: 'revoked_by_family' },
    ])
    await expect(practitioner().leave(connection.id)).rejects.toMatchObject({
      code: 'CARE_CONNECTION_ENDED',
    })
  })

  it('opens the growth path as far as the connections that stand allow', async () => {
    const http = httpOnLab(lab, clock, REZA, 'practitioner')
    const profiles = async () => (await http.get(`${lab.config.skillsApiBaseUrl}/v1/profiles`)).data
    const sees = (myLevel: string, myBranches: string[] | null) => ({
      items: [{ subjectRef: nika.childRef, myRole: 'practitioner', myLevel, myBranches }],
    })
    const code = lab.driver.care.familyCode(MARYAM, { level: 'read' })
    const { id } = await practitioner().redeem(code)
    expect(await profiles()).toMatchObject(sees('read', null))

    const terms = { kind: 'clinic', level: 'log', branches: ['motor'] } as const
    const { connectionId } = lab.driver.care.connect(REZA, MARYAM, terms)
    expect(await profiles()).toMatchObject(sees('log', null))
    await family().revoke(id)
    expect(await profiles()).toMatchObject(sees('log', ['motor']))
    await practitioner().leave(connectionId)
    expect(await profiles()).toEqual({ items: [] })
  })

  it('keeps the code of a practitioner valid until they are verified', async () => {
    const code = (await practitioner().issue()).code ?? ''
    const accept = () => family().accept(code, nika, { ...DEFAULT_CARE_ACCESS, label: '  ' })
    lab.driver.reviewLicence(REZA, 'rejected')
    expect((await family().preview(code)).practitioner).not.toHaveProperty('verified')
    await expect(accept()).rejects.toMatchObject({ code: 'PRACTITIONER_NOT_VERIFIED' })
    await expect(practitioner().issue()).rejects.toMatchObject({
      code: 'PRACTITIONER_NOT_VERIFIED',
    })

    verify(REZA)
    const connection = await accept()
    expect(connection).toMatchObject({
      access: DEFAULT_CARE_ACCESS,
      practitioner: { displayName: 'رضا فروتن', profession: 'speech_therapist', verified: true },
    })
    expect(await failureOf(accept())).toEqual({ code: 'CARE_INVITE_NOT_FOUND', status: 404 })
    expect((await practitioner().leave(connection.id)).endReason).toBe('left_by_practitioner')
  })

  it.each([
    ['a practitioner who is connected', ELHAM, MARYAM, 'CARE_CONNECTION_EXISTS'],
    ['its own maker', ELHAM, ELHAM, 'CARE_SELF_CONNECTION'],
    ['the other guardian', AMIR, MARYAM, 'CARE_OWN_CHILD'],
    ['a member of the family', PARVIN, MARYAM, 'CARE_OWN_CHILD'],
  ])('refuses a code to %s, and leaves it open', async (_who, redeemer, issuer, code) => {
    verify(redeemer)
    const made = lab.driver.care.familyCode(issuer)
    await expect(practitioner(redeemer).redeem(made)).rejects.toMatchObject({ code })
    expect(lab.driver.care.openCodes(issuer, 'family')).toEqual([made])
  })

  it("refuses the wrong side, and somebody else's child", async () => {
    const wrongSide = { code: 'WRONG_CONTEXT' }
    const atWork = httpOnLab(lab, clock, ELHAM, 'practitioner')
    const misplaced = createFamilyCareClient(lab.config.authBaseUrl, atWork)
    await expect(misplaced.openInvites()).rejects.toMatchObject(wrongSide)
    const code = lab.driver.care.familyCode(MARYAM)
    await expect(family(ELHAM).preview(code)).rejects.toMatchObject(wrongSide)

    const stranger = family(SARA)
    const forbidden = { status: 403 }
    const issuing = stranger.issue(nika, DEFAULT_CARE_ACCESS)
    expect(await failureOf(issuing)).toMatchObject(forbidden)
    expect(await failureOf(stranger.connections(nika.childRef))).toMatchObject(forbidden)
    const offered = lab.driver.care.practitionerCode(REZA)
    const accepting = stranger.accept(offered, nika, DEFAULT_CARE_ACCESS)
    expect(await failureOf(accepting)).toMatchObject(forbidden)
  })

  it('lets nobody guess, and lets codes expire', async () => {
    const code = lab.driver.care.familyCode(MARYAM)
    const outcome = (typed: string) =>
      practitioner()
        .preview(typed)
        .then(
          () => 'found',
          (error) => error.code,
        )
    for (let tries = 0; tries < 5; tries++)
      expect(await outcome(WRONG)).toBe('CARE_INVITE_NOT_FOUND')
    expect(await outcome(code)).toBe('CARE_INVITE_ATTEMPTS')
    await clock.advance(15 * MINUTE)
    expect(await outcome(code)).toBe('found')
    await clock.advance(7 * 24 * 60 * MINUTE)
    expect(await outcome(code)).toBe('CARE_INVITE_NOT_FOUND')
    expect(await family().openInvites()).toEqual([])
  })

  it('makes a twenty-first code only after one is cancelled', async () => {
    const api = practitioner()
    const { id } = await api.issue()
    for (let made = 1; made < 20; made++) lab.driver.care.practitionerCode(REZA)
    await expect(api.issue()).rejects.toMatchObject({ code: 'CARE_INVITE_OPEN_LIMIT' })
    await api.cancel(id)
    await expect(api.cancel(id)).rejects.toMatchObject({ code: 'CARE_INVITE_NOT_OPEN' })
    expect(await api.issue()).toMatchObject({ status: 'open', childRef: null, access: null })
  })
})

describe('answers that this service does not give', () => {
  it.each([
    [409, { message: ['CARE_OWN_CHILD: no'], code: 'CARE_SELF_CONNECTION' }, 'CARE_OWN_CHILD', 409],
    [409, { message: 'Care: no', code: 'CARE_SELF_CONNECTION' }, 'CARE_SELF_CONNECTION', 409],
    [429, undefined, 'CARE_INVITE_ATTEMPTS', 429],
    [404, '<html>', 'NOT_AVAILABLE', 404],
    [400, { code: 'OFFLINE' }, 'VALIDATION', 400],
    [500, { code: 'constructor' }, 'UNKNOWN', 500],
    [200, 'OK', 'UNKNOWN', null],
  ])('%i with %j fails as %s', async (status, body, code, carried) => {
    answerNext(status, body)
    expect(await failureOf(family().connections())).toEqual({ code, status: carried })
  })

  it('sends a write once when its answer is lost', async () => {
    lab.driver.fault({ path: '/care-invites', lose: 'answer' })
    expect(await failureOf(practitioner().issue())).toEqual({ code: 'OFFLINE', status: null })
    expect(await practitioner().openInvites()).toHaveLength(1)
  })

  it('drops connections that it cannot show, and cleans the names of the others', async () => {
    const known = { id: 'c', kind: 'clinic', status: 'active', level: 'read', startedAt: 'then' }
    const good = {
      ...known,
      childRef: 'journey:1',
      childDisplayName: ' \u202eسام ',
      branches: [1, 'a'],
    }
    const bad = [{ scope: '' }, { level: 'all' }, { kind: 'other' }, { childRef: ' ' }]
    answerNext(200, { connections: [...bad.map((change) => ({ ...good, ...change })), good, null] })
    expect(await family().connections()).toMatchObject([
      { childDisplayName: 'سام', access: { branches: ['a'] }, practitioner: null },
    ])
  })
})

it('tells a family of the therapist, and the therapist of themselves', () => {
  const key = (text: string) => text
  expect(careErrorText(key, 'CARE_OWN_CHILD')).toBe('error.ownChild')
  expect(careErrorText(key, 'CARE_OWN_CHILD', 'family')).toBe('error.ownChildFamily')
  expect(careErrorText(key, 'OFFLINE', 'family')).toBe('error.offline')
})
