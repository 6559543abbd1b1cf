import { expect, it, vi } from 'vitest'
import type { HttpClient } from '#core/http/http-client.ts'
import { UserProfileService } from './profiles.ts'

function serviceWith(answer: () => Promise<unknown>) {
  const request = vi.fn(async (_url: string, _body?: unknown) => ({ data: await answer() }))
  const http = { get: request, post: request } as unknown as HttpClient
  return { request, service: new UserProfileService(http) }
}

it('asks once for somebody, under an escaped id, also when that fails', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { request, service } = serviceWith(() => Promise.reject(new Error('offline')))
  await Promise.all([service.getUserProfile('a/b'), service.getUserProfile('a/b')])
  expect(await service.getUserProfile('a/b')).toEqual({ userId: 'a/b' })
  expect(request).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('/users/a%2Fb/profile'))
})

it('asks only for the missing, and keeps no answer that comes after the cache was emptied', async () => {
  const { request, service } = serviceWith(async () => [{ userId: 'b', username: 'bee' }])
  service.setProfiles([{ userId: 'a', name: 'Known' }])
  const profiles = service.getUserProfiles(['a', 'b', 'c'])
  service.clearCache()
  expect([...(await profiles).values()].map(({ name }) => name)).toEqual(['Known', 'bee'])
  expect(request.mock.calls[0]?.[1]).toEqual({ userIds: ['b', 'c'] })
  expect(service.getCachedProfile('b')).toBeUndefined()
})

it('asks for a crowd in batches that the service accepts', async () => {
  const { request, service } = serviceWith(async () => [])
  await service.getUserProfiles(Array.from({ length: 1001 }, (_, index) => `guest-${index}`))
  const sizes = request.mock.calls.map(([, body]) => Object(body).userIds.length)
  expect(sizes).toEqual([500, 500, 1])
})

it('keeps a name that a later conversation lacks, and still asks for the nameless', () => {
  const { service } = serviceWith(async () => [])
  service.learnFrom([{ userId: 'a', name: 'Known' }])
  service.learnFrom(['a', 'b'].map((userId) => ({ userId, name: null, avatarUrl: 'att:1' })))
  expect(['a', 'b'].map((userId) => service.getCachedProfile(userId))).toEqual([
    { userId: 'a', name: 'Known', avatarUrl: 'att:1' },
    undefined,
  ])
})
