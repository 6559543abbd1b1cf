/*
 * Drives the attachment routes over HTTP in a lab that is built anew for each test. `init`
 * announces a three-byte PNG as the person with the given phone, and `put` sends bytes to the
 * address that comes back. Because the lab runs on a fake clock, expiry is reached by advancing
 * time instead of waiting.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, MARYAM } from '../testing/people.ts'

let clock: FakeClock
let lab: Lab

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => lab.close())

async function init(phone: string, conversationId = 'c1') {
  const response = await lab.fetch(`${lab.config.uploaderBaseUrl}/attachments/init`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${lab.driver.signIn(phone).access_token}`,
    },
    body: JSON.stringify({
      conversationId,
      contentType: 'image/png',
      size: 3,
      filename: 'a.png',
      kind: 'image',
    }),
  })
  return { status: response.status, ...(await response.json()) }
}

const put = async (address: string, body: string, contentType = 'image/png') => {
  const headers = { 'Content-Type': contentType }
  return (await lab.fetch(address, { method: 'PUT', headers, body })).status
}

it('takes the announced bytes at a signed address, until it expires', async () => {
  const { uploadUrl } = await init(MARYAM)
  // Neither four bytes instead of three nor a wrong type spends the address, so the right upload
  // still succeeds afterwards.
  expect(await put(uploadUrl, 'abcd')).toBe(400)
  expect(await put(uploadUrl, 'abc', 'text/html')).toBe(400)
  expect(lab.complaints).toHaveLength(2)
  expect(await put(uploadUrl, 'abc')).toBe(204)
  // The ticket was signed for PUT, so reading with it is refused even while it is valid.
  expect((await lab.fetch(uploadUrl)).status).toBe(403)
  // Advancing by exactly the life of an address is enough, since a ticket counts as expired once
  // `expiresAt` equals the present time.
  await clock.advance(300_000)
  expect(await put(uploadUrl, 'abc')).toBe(403)
})

it("refuses a photo for somebody else's profile", async () => {
  const { uid } = lab.driver.person(MARYAM)
  expect((await init(MARYAM, `avatar:${uid}`)).status).toBe(200)
  expect((await init(AMIR, `avatar:${uid}`)).status).toBe(403)
})
