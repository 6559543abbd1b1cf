import { expect, test, vi } from 'vitest'
import { type HttpClient, HttpError } from '#core/http/http-client.ts'
import { createFamilyMembersApi } from './family-members.ts'

function setUp(answer: () => unknown) {
  const request = vi.fn(async (..._call: unknown[]) => ({ status: 200, data: answer() }))
  const client = { get: request, post: request, patch: request, delete: request }
  return { api: createFamilyMembersApi(client as unknown as HttpClient, '/f'), request }
}

const refuse = (status: number, body: unknown) => () => {
  throw new HttpError('Refused', { status, data: body })
}

test('reads what the service knows, and leaves out what has no id', async () => {
  const { api } = setUp(() => ({
    members: [
      { memberId: 'm1', uid: 'u1', label: ' ', relation: 'aunt', displayName: ' Sara ' },
      { memberId: ' ', uid: 'u3' },
      null,
    ],
    invitations: 'none',
  }))
  expect(await api.list()).toEqual({
    members: [
      {
        memberId: 'm1',
        uid: 'u1',
        label: '',
        relation: null,
        displayName: ' Sara ',
        username: null,
        status: 'invited',
        createdAt: '',
        acceptedAt: null,
      },
    ],
    invitations: [],
  })
})

test('a label cannot turn the sentence around it', async () => {
  const { api } = setUp(() => ({ members: [{ memberId: 'm', uid: 'u', label: 'Mum\u202e!' }] }))
  expect((await api.list()).members).toMatchObject([{ label: 'Mum!' }])
})

test('sends labels without their blanks, and ids encoded', async () => {
  const { api, request } = setUp(() => ({ member: { memberId: 'm', uid: 'u' } }))
  await api.add({ uid: 'u', label: ' Mum ', relation: null })
  await api.acceptInvitation('a/b')
  await api.rename('m/1', ' Dad ')
  expect(request.mock.calls).toEqual([
    ['/f', { uid: 'u', label: 'Mum' }],
    ['/f/invitations/a%2Fb:accept'],
    ['/f/m%2F1', { label: 'Dad' }],
  ])
})

test.each([
  [refuse(409, { code: 'ALREADY_MEMBER' }), 409, 'ALREADY_MEMBER', null],
  [refuse(429, { message: 'COOLDOWN: later', retry_after_s: 3600 }), 429, 'COOLDOWN', 3600],
  [
    refuse(400, { code: 'OTHER', message: 'COOLDOWN', retryAfterSeconds: '9' }),
    400,
    'generic',
    null,
  ],
  [refuse(502, '<html>'), 502, 'generic', null],
  [() => ({ member: { uid: 'u' } }), 0, 'generic', null],
])('failure %#', async (answer, status, code, retryAfterSeconds) => {
  const { api } = setUp(answer)
  await expect(api.add({ uid: 'u', label: 'Mum' })).rejects.toMatchObject({
    name: 'FamilyMembersError',
    status,
    code,
    retryAfterSeconds,
  })
})

test('an id that would lead to another endpoint fails like any call, and nothing is sent', async () => {
  const { api, request } = setUp(() => ({}))
  await expect(api.remove('..')).rejects.toMatchObject({ status: 0, code: 'generic' })
  expect(request).not.toHaveBeenCalled()
})
