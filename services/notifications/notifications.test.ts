/*
 * Tests the preferences for notifications and the delivery of pushes through a whole lab, over
 * HTTP and through its driver. Each test gets a lab and a fake clock of its own, so no preference,
 * device or push carries over. The last test depends on its order: what a device receives follows
 * from when it was registered, and taking pushes empties the queue that later steps read.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { deviceOf } from '../testing/device.ts'
import { createFakeClock } from '../testing/fake-clock.ts'
import { ELHAM, MARYAM } from '../testing/people.ts'

let lab: Lab

beforeEach(() => {
  lab = createLab({ clock: createFakeClock() })
})

afterEach(() => lab.close())

/**
 * Reads without a body and writes with one, signed in as the same person each time. The status is
 * merged with the JSON so that one assertion can cover both.
 */
async function preferences(query: string, body?: object) {
  const response = await lab.fetch(`${lab.config.notificationBaseUrl}/v1/preferences${query}`, {
    method: body ? 'PUT' : 'GET',
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${lab.driver.signIn(ELHAM).access_token}`,
    },
    body: body && JSON.stringify(body),
  })
  return { status: response.status, ...(await response.json()) }
}

const FAMILY = '?persona=family'
const PRACTITIONER = '?persona=practitioner'
const categories = { chat: false }
const quietHours = { enabled: true, startMin: 1260, endMin: 420, timezone: 'Asia/Tehran' }

it.each([
  ['categories of no persona', '', { categories }, 'persona'],
  ['quiet hours of one persona', FAMILY, { quietHours }, 'persona'],
  ['both at once', FAMILY, { categories, quietHours }, 'categories'],
  [
    'a category of the other persona',
    FAMILY,
    { categories: { ...categories, clinic: false } },
    'categories.clinic',
  ],
])('refuses %s, and keeps nothing of it', async (_what, query, body, field) => {
  // Taken before the refused call and compared after it, so a request that was only partly applied
  // would fail the test.
  const before = await preferences(FAMILY)
  expect(await preferences(query, body)).toMatchObject({ status: 400, field })
  expect(await preferences(FAMILY)).toEqual(before)
})

it('keeps categories for each persona, and quiet hours for both', async () => {
  await preferences(FAMILY, { categories })
  // Sent without a persona, yet read back under both below. The practitioner's `chat` stays true,
  // which shows that the family's choice did not reach it.
  await preferences('', { quietHours })
  expect(await preferences(FAMILY)).toMatchObject({ categories, quietHours })
  expect(await preferences(PRACTITIONER)).toMatchObject({ categories: { chat: true }, quietHours })
})

it('hands a push once to each device that was registered when it was sent', async () => {
  const subscriptions = (method: string, body: object) =>
    lab.fetch(`${lab.config.notificationBaseUrl}/v1/subscriptions`, {
      method,
      headers: {
        'Content-Type': 'application/json',
        Authorization: `Bearer ${lab.driver.signIn(ELHAM).access_token}`,
      },
      body: JSON.stringify(body),
    })
  const phone = { platform: 'android', channel: 'direct', app: 'family', deployment: 'ir' }
  const register = (token: string) =>
    subscriptions('PUT', { ...phone, kind: 'fcm', token, locale: 'fa', timezone: 'Asia/Tehran' })
  const send = (title: string, to = ELHAM) =>
    lab.driver.sendPush(to, { title, body: '', data: { type: 'system' } })
  // Taking removes what it returns, which is why asking for the same token again further down
  // gives an empty list.
  const titles = (token: string) => lab.driver.takePushes(`fcm ${token}`).map(({ title }) => title)

  // No device is registered yet, and the title never turns up later: a push is not kept for
  // devices that come after it.
  send('to nobody')
  await register('old')
  send('first')
  await register('new')
  send('second')
  send('to another', MARYAM)
  // Ends delivery to this token alone: the third push is missing from its list and present in the
  // other's.
  await subscriptions('DELETE', { kind: 'fcm', token: 'old' })
  send('third')
  expect(titles('old')).toEqual(['first', 'second'])
  expect(titles('new')).toEqual(['second', 'third'])
  expect(titles('new')).toEqual([])

  // A rejection, then a new submission that the staff work verifies, so two pushes are expected in
  // that order.
  lab.driver.reviewLicence(ELHAM, 'rejected')
  lab.driver.submitLicence(ELHAM)
  lab.driver.letStaffWork()
  expect(lab.driver.takePushes('fcm new').map(({ data }) => data.type)).toEqual([
    'account.practitioner_rejected',
    'account.practitioner_verified',
  ])

  const chat = lab.driver.direct(ELHAM, MARYAM)
  // Must not come back to its sender's own phone: the list below begins with the answer.
  lab.driver.as(ELHAM).send(chat, 'Her own')
  lab.driver.as(MARYAM).send(chat, 'Hello')
  // Silences messages in this chat but not calls, so the call placed after the muted message still
  // arrives.
  await deviceOf(lab, ELHAM).ask('PUT', `/chat-v2/conversations/${chat}/mute`, { duration: '1h' })
  lab.driver.as(MARYAM).send(chat, 'Muted')
  lab.driver.onPhone(MARYAM).place(chat)
  // The array has to match in length too, so a push for her own or the muted message would fail
  // here.
  expect(lab.driver.takePushes('fcm new')).toMatchObject([
    { body: 'Hello', conversationId: chat, data: { type: 'chat.message' } },
    { conversationId: chat, data: { type: 'call.invite' } },
  ])
})
