import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createJourneyClient, type JourneyClient } from '#account/child/journey-client.ts'
import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { uploadUnchanged } from '#uploads/page-uploads.ts'
import {
  type AttachmentsClient,
  createAttachmentsClient,
} from '#uploads/sending/attachments-client.ts'
import { createUploads } from '#uploads/sending/create-uploads.ts'
import { createLab, type Lab } from '../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../services/testing/fake-clock.ts'
import { MARYAM } from '../../services/testing/people.ts'
import { JourneyImageTooLargeError, maxJourneyImageBytes, uploadJourneyImage } from './images.ts'

// The page's uploads are exchanged for the same ones on a lab.
vi.mock('#uploads/page-uploads.ts', () => ({ uploadUnchanged: vi.fn() }))

let clock: FakeClock
let lab: Lab
let attachments: AttachmentsClient
let api: JourneyClient
let nika: string

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  const tab = createFakeDevice(lab.fetch, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token } = lab.driver.signIn(MARYAM)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  const http = createHttpClient(lab.fetch, tab, clock)
  const base = `${lab.config.uploaderBaseUrl}/attachments`
  attachments = createAttachmentsClient(base, http, lab.fetch)
  const uploads = createUploads(base, attachments, () => expect.unreachable('it was made smaller'))
  vi.mocked(uploadUnchanged).mockReset().mockImplementation(uploads.uploadUnchanged)
  api = createJourneyClient(lab.config.journeyApiBaseUrl, http, clock)
  nika = lab.driver.child(MARYAM).id
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

it('stores a photo as it is, and finds it again with a token that has just expired', async () => {
  const { attachmentId } = await uploadJourneyImage(new File(['small print'], 'box'), nika)
  lab.driver.expireAccessTokens()
  const stored = await lab.fetch((await attachments.requestDownloadUrl(attachmentId)).url)
  expect(stored.headers.get('Content-Type')).toBe('image/jpeg')
  expect(await stored.text()).toBe('small print')
})

it('sends a photo of the greatest size, and nothing of a larger one', async () => {
  const upload = (size: number) => uploadJourneyImage(new File([new Uint8Array(size)], 'a'), nika)
  await expect(upload(maxJourneyImageBytes + 1)).rejects.toThrow(JourneyImageTooLargeError)
  expect(uploadUnchanged).not.toHaveBeenCalled()
  await expect(upload(maxJourneyImageBytes)).resolves.toHaveProperty('attachmentId')
}, 30_000)

it.each([
  ['sure.png', 'confident', ['5 mg']],
  ['unsure.png', 'uncertain', [null]],
  ['several.png', 'several', ['10 mg', '20 mg']],
  ['unreadable.png', 'unreadable', []],
  ['empty.png', 'confident', []],
])('has the uploaded box %s read as %s', async (name, outcome, strengths) => {
  const { attachmentId } = await uploadJourneyImage(new File(['a box'], name), nika)
  expect(await api.recogniseMedication(nika, attachmentId)).toMatchObject({
    outcome,
    candidates: strengths.map((strength) => ({ strength })),
  })
})

it.each([
  ['slow.png', 'timed out'],
  ['failing.png', 'answered 502'],
])('gets no reading of %s', async (name, why) => {
  const { attachmentId } = await uploadJourneyImage(new File(['a box'], name), nika)
  await Promise.all([
    expect(api.recogniseMedication(nika, attachmentId)).rejects.toThrow(why),
    clock.advance(20_000),
  ])
})
