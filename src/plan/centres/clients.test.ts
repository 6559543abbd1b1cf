import { expect, test } from 'vitest'
import { createHttpClient } from '#core/http/http-client.ts'
import { systemClock } from '#core/page/clock.ts'
import type { TokenSource } from '#core/session/refused-token.ts'
import { type Reply, scriptedService } from '#skills/testing/scripted-service.ts'
import { createClinicDirectoryApi } from './clinic-directory-api.ts'
import { normalizeClinicProfile } from './clinic-profile.ts'
import { createFamilyConnectionsApi } from './family-connections-api.ts'

function answering(...replies: Reply[]) {
  const { http, calls } = scriptedService(...replies)
  const directory = createClinicDirectoryApi('/c', http)
  return { family: createFamilyConnectionsApi('', http), directory, calls, http }
}

test('names a centre by its id at worst, and drops what is not whole', async () => {
  const row = { id: '1', clinic: { id: 'c' }, patientRef: 'p', acceptedAt: 'then' }
  const { family } = answering(
    [
      200,
      [
        { ...row, state: 'ended' },
        { ...row, state: 'pending' },
      ],
    ],
    [200, [{ ...row, clinic: { id: 'c', name: ' Omid ' }, expiresAt: 'soon' }, row]],
  )
  expect(await family.connections()).toMatchObject([{ clinicName: 'c', endedAt: null }])
  expect(await family.invitations()).toMatchObject([{ clinicName: 'Omid', createdAt: 'soon' }])
})

test('cuts notes to what the service takes, and sends no blank text', async () => {
  const { family, calls } = answering([200], [200], [200], [200])
  await family.declineInvitation('i', { reason: 'other', note: ` ${'🌱'.repeat(250)}` })
  await family.declineInvitation('i', { reason: 'not_now', note: '  ' })
  await family.createRequest({ clinicId: 'c', message: 'x'.repeat(600) })
  await family.searchClinics('  ')
  expect(calls.map(({ body, params }) => body ?? params)).toEqual([
    { reason: 'other', note: '🌱'.repeat(200) },
    { reason: 'not_now' },
    { clinicId: 'c', message: 'x'.repeat(500) },
    {},
  ])
})

test.each<[status: number, body: object, retryAfter: string, failure: object]>([
  [429, { retryAfterSeconds: 60 }, '120', { retryAfterSeconds: 60 }],
  [429, {}, '120', { name: 'FamilyRequestCapError', retryAfterSeconds: 120 }],
  [429, {}, 'Wed, 21 Oct 2026 07:28:00 GMT', { retryAfterSeconds: null }],
  [429, {}, '', { retryAfterSeconds: null }],
  [409, { message: 'REQUEST_NOT_PENDING: too late' }, '', { code: 'REQUEST_NOT_PENDING' }],
  [400, {}, '', { name: 'FamilyConnectionError', status: 400, code: 'refused' }],
  [500, { code: 'DOWN' }, '', { name: 'HttpError' }],
])('a write answered %i %j, to wait "%s", fails as %j', async (status, body, wait, failure) => {
  const fetch = async () => Response.json(body, { status, headers: { 'Retry-After': wait } })
  const http = createHttpClient(fetch, { storedToken: () => 't' } as TokenSource, systemClock)
  const write = createFamilyConnectionsApi('', http).withdrawRequest('r')
  await expect(write).rejects.toMatchObject(failure)
})

test('asks the directory only for what it can answer', async () => {
  const { directory, calls, http } = answering(
    [200, { clinics: [{ clinicId: 'a' }, {}] }],
    [404],
    [503],
  )
  const many = Array.from({ length: 60 }, (_, index) => `c${index}`)
  expect([...(await directory.profilesFor(['a', 'a', 'b c', ...many])).keys()]).toEqual(['a'])
  expect(calls[0]?.params).toEqual({ ids: String(['a', ...many.slice(0, 49)]) })

  expect(await directory.profileOf('a/b')).toBeNull()
  expect((await createClinicDirectoryApi('', http).profilesFor(['a'])).size).toBe(0)
  expect(calls).toHaveLength(1)

  expect(await directory.profileOf('a')).toBeNull()
  await expect(directory.profileOf('a')).rejects.toThrow()
})

test.each<[object, object]>([
  [{ website: 'ftp://omid.example' }, { website: null, websiteHref: null }],
  [
    { website: 'https:omid.example' },
    { website: 'https:omid.example', websiteHref: 'https://omid.example/' },
  ],
  [{ instagram: ' @Omid.Centre ' }, { instagram: 'Omid.Centre' }],
  [{ instagram: 'x'.repeat(31) }, { instagram: null }],
  [{ logo: { url: 'http://omid.example/a.png' } }, { logo: null }],
  [
    { logo: { url: 'https://omid.example/a.png', width: 0, height: '9' } },
    { logo: { width: null, height: null } },
  ],
])('a profile with %j is read as %j', (sent, read) => {
  expect(normalizeClinicProfile({ clinicId: 'c', ...sent })).toMatchObject(read)
})
