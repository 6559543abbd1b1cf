import type { QueryKey } from '@tanstack/react-query'
import type { ClinicInvitation } from '#account/family/centre-invitations.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { readAgain } from '#core/cache/read-again.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { newInList } from '#core/writes/new-in-list.ts'
import { FamilyConnectionError } from './errors.ts'
import { familyConnectionsApi as api } from './family-connections-api.ts'
import type { ClinicRequest, DeclineReason } from './records.ts'

const rereading =
  (...touched: QueryKey[]) =>
  () =>
    Promise.all(touched.map((queryKey) => readAgain(queryKey)))

const rereadEverything = rereading(queryKeys.family.all, queryKeys.plan.all)
const rereadRequests = rereading(queryKeys.family.requests())

export type InvitationAnswer = 'accepted' | 'declined'

/** The refusals of a second answer, which the browser may also have sent by itself. */
const ANSWERED = ['INVITATION_NOT_PENDING', 'PATIENT_ALREADY_CONNECTED']

interface Standing {
  /** The invitation waits for an answer: one may have come from another device before. */
  isOpen: boolean
  /** The ids of the connections to the centre. */
  connections: string[]
}

/** An answer to an invitation, which is then gone. Only a new connection tells what the answer was. */
function answering(
  { id, clinicId }: ClinicInvitation,
  answer: InvitationAnswer,
  carries: unknown,
  send: () => Promise<unknown>,
): Write<InvitationAnswer, Standing> {
  async function read(): Promise<Standing> {
    const [invitations, connections] = await Promise.all([api.invitations(), api.connections()])
    return {
      isOpen: invitations.some((one) => one.id === id),
      connections: connections
        .filter((one) => one.clinicId === clinicId && one.state === 'accepted')
        .map((one) => one.id),
    }
  }
  return {
    carries,
    second: 'double',
    isOnly: true,
    known: read,
    send: () => send().then(() => answer),
    async find({ known: before }) {
      const now = await read()
      if (!before.isOpen || now.isOpen) return null
      const isConnected = now.connections.some((one) => !before.connections.includes(one))
      return isConnected === (answer === 'accepted') ? answer : null
    },
    mayBeEcho: (failure) =>
      failure instanceof FamilyConnectionError && ANSWERED.includes(failure.code),
    refresh: rereadEverything,
  }
}

export const accepting = (invitation: ClinicInvitation) =>
  answering(invitation, 'accepted', 'accepted', () => api.acceptInvitation(invitation.id))

export const declining = (
  invitation: ClinicInvitation,
  why: { reason: DeclineReason; note: string },
) => answering(invitation, 'declined', why, () => api.declineInvitation(invitation.id, why))

export const ending = (id: string): Write<unknown> => ({
  carries: id,
  second: 'nothing',
  send: () => api.endConnection(id),
  find: async () => (await api.connections()).some((one) => one.id === id && one.state === 'ended'),
  refresh: rereadEverything,
})

/** A centre has one request of an account at a time: whoever asks again is answered with the first. */
export const hasMessage = (request: ClinicRequest, message: string) =>
  (request.message ?? '').trim() === message.trim()

export const requesting = (
  clinicId: string,
  message: string,
): Write<ClinicRequest | null, string[], string> => ({
  ...newInList(
    api.requests,
    (one) => one.clinicId === clinicId && one.status === 'pending' && hasMessage(one, message),
  ),
  carries: message,
  second: 'double',
  send: () => api.createRequest({ clinicId, message }),
  refresh: rereadRequests,
})

export const withdrawing = (id: string): Write<unknown> => ({
  carries: id,
  second: 'nothing',
  send: () => api.withdrawRequest(id),
  find: async () =>
    (await api.requests()).some((one) => one.id === id && one.status === 'withdrawn'),
  refresh: rereadRequests,
})
