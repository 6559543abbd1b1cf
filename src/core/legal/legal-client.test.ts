import { beforeEach, expect, test, vi } from 'vitest'
import { createLab } from '../../../services/lab.ts'

const lab = createLab()
const fetch = vi.fn(lab.fetch)
vi.stubGlobal('__QUOREL__', lab.config)
vi.stubGlobal('fetch', fetch)

const { acceptLegal, fetchLegalCurrent } = await import('./legal-client.ts')
const { readLegalCurrent } = await import('./use-legal-current.ts')

const versions = { termsVersion: 'v3', privacyVersion: 'v999' }

beforeEach(() => {
  lab.configure({ legal: versions })
  fetch.mockClear()
})

test('reads the published versions in the language of the page', async () => {
  expect(await fetchLegalCurrent('fa-IR')).toEqual({
    on: true,
    current: {
      ...versions,
      termsUrl: 'https://legal.quorel.example/fa/terms/v3',
      privacyUrl: 'https://legal.quorel.example/fa/privacy/v999',
      lang: 'fa',
    },
  })
  lab.configure({ legal: null })
  expect(await fetchLegalCurrent('de')).toEqual({ on: false })
})

const whole = { ...versions, termsUrl: 'HTTPS://a.example/t', privacyUrl: 'https://a.example/p' }

test.each<[string, number, unknown, unknown]>([
  ['whole, but for its language', 200, whole, { on: true, current: { ...whole, lang: 'en' } }],
  ['of a service without documents', 404, { statusCode: 404, message: 'None' }, { on: false }],
  ['of some proxy', 404, 'Not found', { name: 'QuorelAuthError', status: 404 }],
  ['in part', 200, { ...whole, privacyUrl: null }, { name: 'LegalReadError' }],
  ['empty', 200, {}, { name: 'LegalReadError' }],
  [
    'with a version from nowhere',
    200,
    { ...whole, termsVersion: 'v012' },
    { name: 'LegalReadError' },
  ],
  [
    'with an open address',
    200,
    { ...whole, termsUrl: 'http://a.example/t' },
    { name: 'LegalReadError' },
  ],
  [
    'with a broken address',
    200,
    { ...whole, termsUrl: 'https://a.example/ t' },
    { name: 'LegalReadError' },
  ],
])('an answer %s', async (_case, status, body, outcome) => {
  lab.driver.fault({ path: '/legal/current', answer: { status, body } })
  expect(await fetchLegalCurrent('en').catch((error) => error)).toMatchObject(outcome as object)
})

test('an acceptance is taken, refused, or not asked for', async () => {
  const { access_token } = lab.driver.signIn('+989121110001')
  expect(await acceptLegal(access_token, versions)).toBe('accepted')
  await expect(
    acceptLegal(access_token, { ...versions, termsVersion: 'v2' }),
  ).rejects.toMatchObject({
    name: 'TermsNotAcceptedError',
  })
  lab.configure({ legal: null })
  expect(await acceptLegal(access_token, versions)).toBe('disabled')
  lab.driver.fault({
    path: '/legal-acceptance',
    answer: { status: 404, body: { statusCode: 404, message: 'No such account' } },
  })
  await expect(acceptLegal(access_token, versions)).rejects.toMatchObject({ status: 404 })
})

test('screens that ask at once share a request; a failure shows at once, and can be tried again', async () => {
  lab.driver.fault({ path: '/legal/current', lose: 'request' })
  const together = [readLegalCurrent('fa'), readLegalCurrent('fa')]
  expect(await Promise.all(together)).toEqual([{ status: 'failed' }, { status: 'failed' }])
  expect(fetch).toHaveBeenCalledTimes(1)
  expect(await readLegalCurrent('fa')).toMatchObject({ status: 'on' })
})
