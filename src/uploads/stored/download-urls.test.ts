/*
 * Checks when an address is asked for, reused, renewed or dropped, on a fake clock and with an
 * answer that tests can replace. The ids of all requests are recorded, and the default answer puts
 * their count into the address, so a?2 comes from the second request. Holding back the visible
 * promise stands for a page that nobody sees.
 */
import { beforeEach, expect, it } from 'vitest'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AttachmentError, type SignedAddress } from '../sending/attachments-client.ts'
import { createDownloadUrls } from './download-urls.ts'

const SECOND = 1000

let clock: FakeClock
let urls: ReturnType<typeof createDownloadUrls>
let asked: string[]
let answer: (id: string) => Promise<SignedAddress>
let visible: Promise<void>

beforeEach(() => {
  clock = createFakeClock()
  asked = []
  visible = Promise.resolve()
  answer = async (id) => ({ url: `${id}?${asked.length}` })
  const request = (id: string) => {
    asked.push(id)
    return answer(id)
  }
  urls = createDownloadUrls(request, { clock, visible: () => visible })
})

const inSeconds = (seconds: number) => new Date(clock.now() + seconds * SECOND).toISOString()

it('asks once for all who want the same file, and for a few files at a time', async () => {
  const answers: (() => void)[] = []
  answer = (id) => new Promise((resolve) => answers.push(() => resolve({ url: id })))
  const ids = ['a', 'a', 'b', 'c', 'd', 'e', 'f', 'e']
  const all = Promise.all(ids.map(urls.getAttachmentDownloadUrl))
  await clock.settle()
  // Four requests run at once, and the second a shares the first one's; e and f wait until an
  // answer frees a place.
  expect(asked).toEqual(['a', 'b', 'c', 'd'])
  while (answers.length > 0) {
    answers.shift()?.()
    await clock.settle()
  }
  expect(await all).toEqual(ids)
  expect(asked).toHaveLength(6)
})

// Without a named end an address holds for 300 s, and it is reused only while more than 30 s are
// left: 31 s remain after 269 s, but exactly 30 s after 270 s.
it.each([
  ['ends in 20 s', 20, 0, 2],
  ['has no known end, for 270 s', undefined, 269, 1],
  ['has no known end, not longer', undefined, 270, 2],
])(
  'uses an address again unless it is about to end: one that %s',
  async (_what, lasts, after, times) => {
    answer = async () => ({
      url: 'x',
      expiresAt: lasts === undefined ? undefined : inSeconds(lasts),
    })
    await urls.getAttachmentDownloadUrl('a')
    await clock.advance(after * SECOND)
    await urls.getAttachmentDownloadUrl('a')
    expect(asked).toHaveLength(times)
  },
)

it('renews the address of a shown file before it ends, while somebody can see it', async () => {
  const told: unknown[] = []
  const stop = urls.follow('a', (url) => told.push(url), true)
  await clock.advance(299 * SECOND)
  // The renewal comes 15 s before the end, at 285 s, when the old address is already inside the 30
  // s margin and is not handed out again.
  expect(told).toEqual(['a?1', 'a?2'])

  let show = () => {}
  visible = new Promise((resolve) => {
    show = resolve
  })
  await clock.advance(3600 * SECOND)
  expect(told).toHaveLength(2)
  expect(urls.knownUrl('a')).toBeNull()
  show()
  await clock.settle()
  expect(told).toHaveLength(3)

  stop()
  await clock.advance(3600 * SECOND)
  expect(asked).toHaveLength(3)
})

it('does not ask without a pause on a device whose clock is ahead', async () => {
  answer = async () => ({ url: 'x', expiresAt: inSeconds(-600) })
  urls.follow('a', () => {}, true)
  await clock.advance(60 * SECOND)
  // The wait is at least 30 s, so requests go out at 0, 30 and 60 s.
  expect(asked).toHaveLength(3)
})

// The third column counts the failures before an answer comes. Refused tries go out at 0, 1, 3, 7
// and 15 s; the fifth refusal tells null, and one more try follows at 45 s. If that is refused
// too, a final status ends the asking. Without a status each wait is 30 s and null is not told.
it.each([
  ['waits for a network that is gone', null, 3, ['x']],
  ['tries again for a file that is not attached yet', 403, 4, ['x']],
  ['says so, and still finds one that is attached late', 403, 5, [null, 'x']],
  ['gives up on a file that is gone', 404, 6, [null]],
  ['says so, and goes on asking a service that fails', 500, 5, [null, 'x']],
])('%s', async (_what, status, failures, expected) => {
  answer = async () => {
    if (asked.length <= failures) throw new AttachmentError('download-url', status)
    return { url: 'x' }
  }
  const told: unknown[] = []
  urls.follow('a', (url) => told.push(url), false)
  await clock.advance(120 * SECOND)
  expect(told).toEqual(expected)
})

it('replaces an address that does not work', async () => {
  await urls.getAttachmentDownloadUrl('a')
  expect(await urls.refreshAttachmentDownloadUrl('a')).toBe('a?2')
  expect(await urls.getAttachmentDownloadUrl('a')).toBe('a?2')
  answer = () => Promise.reject(new Error('offline'))
  expect(await urls.refreshAttachmentDownloadUrl('a')).toBeNull()
})

it('shows what was just sent from this device, until its person signs out', async () => {
  urls.showFromHere('a', new Blob(['picture']))
  const url = await urls.getAttachmentDownloadUrl('a')
  expect(await (await fetch(url)).text()).toBe('picture')
  expect(asked).toEqual([])
  urls.forget()
  await expect(fetch(url)).rejects.toThrow()
})

it('keeps nothing that arrives after a sign-out', async () => {
  let arrive = () => {}
  answer = () =>
    new Promise((resolve) => {
      arrive = () => resolve({ url: 'x' })
    })
  const late = urls.getAttachmentDownloadUrl('a')
  await clock.settle()
  // Empties running, so the late answer no longer matches its entry there and is not kept, though
  // its caller still gets it.
  urls.forget()
  arrive()
  await late
  expect(urls.knownUrl('a')).toBeNull()
})
