import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, REZA, SARA } from '../testing/people.ts'

const DAY_MS = 24 * 60 * 60 * 1000

let clock: FakeClock
let lab: Lab

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => lab.close())

async function call(phone: string, method: string, path = '', body?: object) {
  const response = await lab.fetch(`${lab.config.apiBaseUrl}/chat-v2/family-members${path}`, {
    method,
    headers: {
      Authorization: `Bearer ${lab.driver.signIn(phone).access_token}`,
      ...(body && { 'Content-Type': 'application/json' }),
    },
    body: body && JSON.stringify(body),
  })
  return JSON.parse((await response.text()) || '{}')
}

const uidOf = (phone: string) => lab.driver.person(phone).uid
const add = (uid: string) => call(MARYAM, 'POST', '', { uid, label: 'خاله' })

it('says why somebody cannot be added', async () => {
  lab.driver.as(ELHAM).act('chat:block-user', { blockedUserId: uidOf(MARYAM), origin: 'chat' })
  const codes = []
  for (const uid of ['nobody', uidOf(MARYAM), uidOf(AMIR), uidOf(ELHAM)]) {
    codes.push((await add(uid)).code)
  }
  expect(codes).toEqual(['ACCOUNT_NOT_FOUND', 'VALIDATION', 'ALREADY_MEMBER', 'BLOCKED'])
})

it('takes five members, and another once one of them is removed', async () => {
  // Three were added before.
  const { member } = await add(uidOf(SARA))
  await add(uidOf(ELHAM))
  expect(await add(uidOf(REZA))).toMatchObject({ code: 'LIMIT_REACHED' })
  await call(MARYAM, 'DELETE', `/${member.memberId}`)
  expect(await add(uidOf(REZA))).toMatchObject({ member: { status: 'invited' } })
})

it('leaves in peace for a week whoever declined', async () => {
  const { member } = await add(uidOf(SARA))
  await call(SARA, 'POST', `/invitations/${member.memberId}:decline`)
  await clock.advance(6 * DAY_MS)
  expect(await add(uidOf(SARA))).toMatchObject({ code: 'COOLDOWN', retryAfterSeconds: 86_400 })
  await clock.advance(DAY_MS)
  expect(await add(uidOf(SARA))).toMatchObject({ member: { status: 'invited' } })
})

it('lets nobody accept what was withdrawn, or change the members of another', async () => {
  const { memberId } = (await add(uidOf(SARA))).member
  const notFound = { code: 'NOT_FOUND' }
  expect(await call(SARA, 'DELETE', `/${memberId}`)).toMatchObject(notFound)
  await call(MARYAM, 'DELETE', `/${memberId}`)
  expect(await call(SARA, 'POST', `/invitations/${memberId}:accept`)).toMatchObject(notFound)
  expect((await call(MARYAM, 'GET')).members.at(-1)).toMatchObject({ memberId, status: 'removed' })
})
