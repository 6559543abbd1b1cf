import type { QueryKey } from '@tanstack/react-query'
import type { ClinicInvitation } from '#account/family/centre-invitations.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { familyConnectionsApi as api } from './family-connections-api.ts'
import type { DeclineReason } from './records.ts'

export interface CentreChange {
  write(): Promise<unknown>
  /** Reads whether it has been made, for a write that got no answer. */
  isMade(): Promise<boolean>
  /** The reads that it makes stale. */
  touches: QueryKey[]
}

const EVERYTHING = [queryKeys.family.all, queryKeys.plan.all]
const REQUESTS = [queryKeys.family.requests()]

const isAnswered = async (invitationId: string) =>
  (await api.invitations()).every(({ id }) => id !== invitationId)

export const accepting = ({ id, clinicId }: ClinicInvitation): CentreChange => ({
  write: () => api.acceptInvitation(id),
  async isMade() {
    const [isGone, connections] = await Promise.all([isAnswered(id), api.connections()])
    return (
      isGone && connections.some((one) => one.clinicId === clinicId && one.state === 'accepted')
    )
  },
  touches: EVERYTHING,
})

export const declining = (id: string, reason: DeclineReason, note: string): CentreChange => ({
  write: () => api.declineInvitation(id, { reason, note }),
  isMade: () => isAnswered(id),
  touches: EVERYTHING,
})

export const ending = (id: string): CentreChange => ({
  write: () => api.endConnection(id),
  isMade: async () =>
    (await api.connections()).some((one) => one.id === id && one.state === 'ended'),
  touches: EVERYTHING,
})

export const requesting = (clinicId: string, message: string): CentreChange => ({
  write: () => api.createRequest({ clinicId, message }),
  isMade: async () =>
    (await api.requests()).some((one) => one.clinicId === clinicId && one.status === 'pending'),
  touches: REQUESTS,
})

export const withdrawing = (id: string): CentreChange => ({
  write: () => api.withdrawRequest(id),
  isMade: async () =>
    (await api.requests()).some((one) => one.id === id && one.status === 'withdrawn'),
  touches: REQUESTS,
})
