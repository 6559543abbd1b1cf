import { afterEach, expect, test, vi } from 'vitest'
import type { ClinicInvitation } from '#account/family/centre-invitations.ts'
import { accepting, declining, requesting } from './changes.ts'
import { familyConnectionsApi } from './family-connections-api.ts'
import type { CentreConnection, ClinicRequest } from './records.ts'

const invitation = { id: 'i', clinicId: 'baran' } as ClinicInvitation

function standing(isOpen: boolean, ...connections: string[]): void {
  const rows = connections.map((id) => ({ id, clinicId: 'baran', state: 'accepted' }))
  vi.spyOn(familyConnectionsApi, 'invitations').mockResolvedValue(isOpen ? [invitation] : [])
  vi.spyOn(familyConnectionsApi, 'connections').mockResolvedValue(rows as CentreConnection[])
}

afterEach(() => vi.restoreAllMocks())

test.each<[string, 'accepted' | 'declined', Parameters<typeof standing>, string[], boolean]>([
  ['it has arrived', 'accepted', [true, 'sister'], ['sister', 'new'], true],
  ['it has expired', 'accepted', [true, 'sister'], ['sister'], false],
  ['it has arrived', 'declined', [true, 'sister'], ['sister'], true],
  ['another device accepts meanwhile', 'declined', [true], ['new'], false],
  ['another device had accepted before', 'declined', [false, 'new'], ['new'], false],
])('%s: an invitation that is gone was %s', async (_, answer, before, connections, isOwn) => {
  const why = { reason: 'other', note: '' } as const
  const write = answer === 'accepted' ? accepting(invitation) : declining(invitation, why)
  standing(...before)
  const known = await write.known?.()
  standing(false, ...connections)
  const sought = { id: '', words: write.carries, beyond: 0 }
  expect(known && (await write.find?.({ ...sought, known }))).toBe(isOwn ? answer : null)
})

test.each([
  ['Dr Ahmadi sent us', true],
  [null, false],
  ['My sister knows you', false],
])('a request that says "%s" is that of these words: %s', async (message, isOwn) => {
  const one = { id: 'new', clinicId: 'baran', status: 'pending', message } as ClinicRequest
  vi.spyOn(familyConnectionsApi, 'requests').mockResolvedValue([one])
  const write = requesting('baran', ' Dr Ahmadi sent us\n')
  const found = await write.find?.({ known: [], id: '', words: write.carries, beyond: 0 })
  expect(found).toBe(isOwn ? one : null)
})
