/*
 * Runs whole uploads through the real attachments client and HTTP client, with the lab answering
 * in place of the services. Before each test the lab, the session and the uploads are built anew,
 * and the record of requests is emptied; tests read it to see what was sent and how often. A test
 * sets what image preparation returns and which faults the lab answers with before it starts the
 * upload. Where a fault delays an answer, the clock must be moved or the upload ended before its
 * outcome is awaited.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createHttpClient } from '#core/http/http-client.ts'
import { isPageHeld } from '#core/page/hold-page.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { classifyUploadFailure, uploadRefCode } from '../failures/upload-failure.ts'
import type { PreparedImage } from '../pictures/prepare-image.ts'
import { PLACE, tellingPhoto } from '../testing/telling-photo.ts'
import { type AttachmentsClient, createAttachmentsClient } from './attachments-client.ts'
import { createUploads } from './create-uploads.ts'
import { toMessageAttachment } from './uploaded-file.ts'

let clock: FakeClock
let lab: Lab
let client: AttachmentsClient
let uploads: ReturnType<typeof createUploads>
let calls: Request[]
let prepared: PreparedImage | null
let uid: string

const note = new File(['a quiet morning'], 'یادداشت.txt', { type: 'text/plain' })
const photo = new File(['a very large photo'], 'beach.jpg', { type: 'image/jpeg' })
const smaller = new File(['a photo'], 'beach.webp', { type: 'image/webp' })
const thumbnail = new File(['tiny'], 'beach-thumb.webp', { type: 'image/webp' })

const callsTo = (end: string) => calls.filter(({ url }) => url.endsWith(end))

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  calls = []
  prepared = null
  const watched: typeof fetch = (input, init) => {
    // Recorded before the lab answers, so that requests which fail are counted too, and as a
    // Request of its own, whose body a test can still read afterwards.
    calls.push(new Request(input, init))
    return lab.fetch(input as string, init)
  }
  const tab = createFakeDevice(watched, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token, uid: user } = lab.driver.signIn(MARYAM)
  uid = user
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  const base = `${lab.config.uploaderBaseUrl}/attachments`
  client = createAttachmentsClient(base, createHttpClient(watched, tab, clock), watched)
  // Reads prepared when an upload runs, not here, so a test can set it later; with null the
  // picture goes out unchanged.
  uploads = createUploads(base, client, async (file) => prepared ?? { file })
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

async function stored(attachmentId: string): Promise<string> {
  const { url } = await client.requestDownloadUrl(attachmentId)
  return (await lab.fetch(url)).text()
}

it('sends a file as it is, and links it to its message', async () => {
  const file = await uploads.uploadAttachment(note, { conversationId: 'c1', kind: 'file' })
  expect(await stored(file.attachmentId)).toBe('a quiet morning')
  await client.attachUploadToMessage(file.attachmentId, 'm1')
  expect(toMessageAttachment(file)).toEqual({
    kind: 'file',
    meta: {
      ref: file.attachmentId,
      fileId: file.attachmentId,
      mime: 'text/plain',
      size: 15,
      files: ['یادداشت.txt'],
      fileType: 'file',
    },
  })
  expect(isPageHeld()).toBe(false)
})

it('takes no empty answer for the address of a file', async () => {
  // A 200 without a url becomes an AttachmentError with status 200, which must not count as final,
  // or following the file could end for good.
  lab.driver.fault({ path: '/download-url', answer: { status: 200, body: {} } })
  await expect(client.requestDownloadUrl('a')).rejects.toMatchObject({ isFinal: false })
})

it('sends a picture prepared, with its thumbnail beside it', async () => {
  prepared = { file: smaller, thumbnail, width: 1600, height: 1067 }
  const file = await uploads.uploadAttachment(photo, { conversationId: 'c1' })
  expect(file).toMatchObject({ kind: 'image', name: 'beach.webp', width: 1600, height: 1067 })
  expect(await stored(file.attachmentId)).toBe('a photo')
  expect(await stored(toMessageAttachment(file).meta.thumbnail ?? '')).toBe('tiny')
})

it('does without a thumbnail that could not be sent', async () => {
  prepared = { file: smaller, thumbnail }
  // The thumbnail is the second that asks.
  lab.driver.fault({ path: '/attachments/init', delay: 0 })
  // The fault before this one is used up by the picture, whose init goes out first; this one meets
  // the thumbnail's.
  lab.driver.fault({ path: '/attachments/init', answer: { status: 500 } })
  // Not awaited yet: the picture's answer waits on the fake clock, even with a delay of 0, until
  // advance lets it go.
  const sent = uploads.uploadAttachment(photo, { conversationId: 'c1' })
  await clock.advance(0)
  const file = await sent
  expect(await stored(file.attachmentId)).toBe('a photo')
  expect(toMessageAttachment(file).meta).not.toHaveProperty('thumbnail')
})

it.each([
  ['is only confirmed', 200, 0],
  ['is uploaded anew if the storage has it no longer', 404, 1],
])('a picture whose confirmation failed %s the next time', async (_what, status, uploadsAnew) => {
  prepared = { file: smaller }
  const options = { conversationId: 'c1', soFar: { stored: new Map() } }
  lab.driver.fault({ path: '/complete', answer: { status: 503 } })
  await expect(uploads.uploadAttachment(photo, options)).rejects.toMatchObject({ status: 503 })

  calls = []
  // The repetition must not use this: soFar keeps the first prepared picture, and stored finds an
  // upload only by the very same File object.
  prepared = { file: new File(['made again'], 'beach.webp') }
  // With 404 the entry is dropped and the same file is sent from the start, hence one init. With
  // 200 no fault is set, and complete alone is repeated.
  if (status !== 200) lab.driver.fault({ path: '/complete', answer: { status } })
  const { attachmentId } = await uploads.uploadAttachment(photo, options)
  expect(await stored(attachmentId)).toBe('a photo')
  expect(callsTo('/init')).toHaveLength(uploadsAnew)
})

it('renews the session once for all files that wait', async () => {
  lab.driver.expireAccessTokens()
  const send = () => uploads.uploadAttachment(note, { conversationId: 'c1' })
  await Promise.all([send(), send(), send()])
  expect(callsTo('/auth/token/refresh')).toHaveLength(1)
})

// The last column holds the content type of each PUT: no PUT without an address, null where an
// empty set of headers is taken as it is, and the file's own type where the set is absent.
it.each([
  ['no address: the service has the bytes', {}, []],
  ['no headers wanted', { uploadUrl: 'http://services.lab/s', requiredHeaders: {} }, [null]],
  ['headers not named', { uploadUrl: 'http://services.lab/s' }, ['text/plain']],
])('sends bytes as the service wants them: %s', async (_what, slot, types) => {
  const ok = { status: 200, body: {} }
  lab.driver.fault({ path: '/init', answer: { status: 200, body: { attachmentId: 'a', ...slot } } })
  lab.driver.fault({ path: '/s', answer: ok })
  lab.driver.fault({ path: '/complete', answer: ok })
  await uploads.uploadAttachment(note, { conversationId: 'c1' })
  const puts = calls.filter(({ method }) => method === 'PUT')
  expect(puts.map(({ headers }) => headers.get('content-type'))).toEqual(types)
  expect(puts.some(({ headers }) => headers.has('authorization'))).toBe(false)
})

const refused = { path: '/init', answer: { status: 401 } }
const notHere = { status: 503, body: { code: 'NOT_ON_LAB' } }

// A first 401 only leads to a new token, so a refusal despite one needs the fault twice. When the
// renewal itself fails, the init step is named: with net if no answer came, with 503 if the
// failure may pass, as with 502. The error for a service that is not offered is made without a
// step, so its reference says init although complete was answered.
it.each([
  ['a refusal despite a new token', [{ ...refused, times: 2 }], 'session', 'init-401'],
  [
    'no network for a new token',
    [refused, { path: '/refresh', lose: 'request' as const }],
    'offline',
    'init-net',
  ],
  [
    'no new token for now',
    [refused, { path: '/refresh', answer: { status: 502, body: '<h1>Bad gateway</h1>' } }],
    'server',
    'init-503',
  ],
  [
    'a service that is not offered',
    [{ path: '/complete', answer: notHere }],
    'notHere',
    'init-503',
  ],
  [
    'an answer without a slot',
    [{ path: '/init', answer: { status: 200, body: {} } }],
    'server',
    'init-200',
  ],
  ['a storage that refuses', [{ path: /storage/, answer: { status: 403 } }], 'server', 'put-403'],
  ['a broken connection', [{ path: /storage/, lose: 'answer' as const }], 'offline', 'put-net'],
  [
    'a full account',
    [{ path: '/init', answer: { status: 413, body: { code: 'QUOTA_EXCEEDED' } } }],
    'storageFull',
    'init-413',
  ],
])('names the failure: %s', async (_what, faults, cause, reference) => {
  for (const fault of faults) lab.driver.fault(fault)
  const error = await uploads.uploadAttachment(note, { conversationId: 'c1' }).catch((e) => e)
  const failure = classifyUploadFailure(error)
  expect([failure.cause, uploadRefCode(failure)]).toEqual([cause, reference])
})

it('tells a refused profile photo by the reason', async () => {
  // The kind is given, so the text file below also goes the way of a picture and is refused for
  // its type.
  const options = { conversationId: `avatar:${uid}`, kind: 'image' }
  // One byte more than 2 MiB, which is 2,097,153 bytes.
  const large = new File([new Uint8Array(2 * 1024 * 1024 + 1)], 'me.jpg', { type: 'image/jpeg' })
  const causeOf = async (file: File) =>
    classifyUploadFailure(await uploads.uploadAttachment(file, options).catch((e) => e)).cause
  expect(await causeOf(large)).toBe('tooLarge')
  expect(await causeOf(note)).toBe('type')
})

// Both ways abort the same controller inside run. The second must look up uploads only when
// called, as this table is built before beforeEach has made any.
it.each([
  ['its caller gives up', (caller: AbortController) => caller.abort()],
  ['the person signs out', () => uploads.stopUploads()],
])('ends an upload when %s', async (_what, end) => {
  lab.driver.fault({ path: /storage/, delay: 60_000 })
  const caller = new AbortController()
  const options = { conversationId: 'c1', signal: caller.signal }
  const outcome = uploads.uploadAttachment(note, options).catch((error) => error)
  // Lets init finish and the PUT begin without reaching the 60 s delay, so the storage has not
  // answered when the upload is ended.
  await clock.settle()
  expect(isPageHeld()).toBe(true)
  end(caller)
  expect(await outcome).toMatchObject({ step: 'put', status: null })
  expect(callsTo('/complete')).toHaveLength(0)
  expect(isPageHeld()).toBe(false)
})

it('gives a conversation its picture, which does not tell its place', async () => {
  const value = await uploads.uploadConversationAsset(tellingPhoto, 'c1', 'cover')
  const picture = await stored(value.replace('att:', ''))
  expect(picture).toMatch(/pixels/)
  // The place must be missing from the stored bytes and also from what init was told, such as the
  // file name.
  expect(picture + (await callsTo('/init')[0]?.text())).not.toContain(PLACE)
  expect(await callsTo('/attach')[0]?.json()).toEqual({ messageId: 'conv-asset:c1:cover' })
})
