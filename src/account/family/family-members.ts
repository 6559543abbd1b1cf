import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { toFamilyMembersError } from './family-members-error.ts'
import {
  type FamilyMember,
  type FamilyMembersList,
  type FamilyRelation,
  readFamilyMembersList,
  readMember,
} from './family-records.ts'

export interface NewFamilyMember {
  uid: string
  label: string
  relation?: FamilyRelation | null
}

/** Every function fails with a `FamilyMembersError`. Read the list again after a change. */
export function createFamilyMembersApi(client: HttpClient, base: string) {
  const invitation = (id: string) => `${base}/invitations/${pathSegment(id)}`
  const member = (id: string) => `${base}/${pathSegment(id)}`

  async function call<Result>(
    request: () => Promise<{ data: unknown }>,
    read: (data: unknown) => Result,
  ): Promise<Result> {
    try {
      return read((await request()).data)
    } catch (error) {
      throw toFamilyMembersError(error)
    }
  }

  const memberIn = (data: unknown) => readMember(Object(data).member)
  const nothing = () => undefined

  return {
    list: (): Promise<FamilyMembersList> => call(() => client.get(base), readFamilyMembersList),

    /** Sends an invitation. The assistant carries no message before it is accepted. */
    add: ({ uid, label, relation }: NewFamilyMember): Promise<FamilyMember> => {
      const body = { uid, label: label.trim(), ...(relation && { relation }) }
      return call(
        () => client.post(base, body),
        (data) => {
          const added = memberIn(data)
          if (!added) throw new Error('The answer names no member')
          return added
        },
      )
    },

    acceptInvitation: (id: string): Promise<FamilyMember | null> =>
      call(() => client.post(`${invitation(id)}:accept`), memberIn),
    declineInvitation: (id: string): Promise<void> =>
      call(() => client.post(`${invitation(id)}:decline`), nothing),
    rename: (id: string, label: string): Promise<FamilyMember | null> =>
      call(() => client.patch(member(id), { label: label.trim() }), memberIn),
    remove: (id: string): Promise<void> => call(() => client.delete(member(id)), nothing),
  }
}

export const familyMembersApi = createFamilyMembersApi(
  apiClient,
  `${apiBaseUrl}/chat-v2/family-members`,
)
