import type { PersonMatch } from '#realtime/people/people-directory.ts'

export interface DirectChatRequest {
  type: 'direct'
  title: ''
  /** Exactly the other person. */
  participantIds: string[]
  directContact?: PersonMatch
}

export interface GroupRequest {
  type: 'group'
  title: string
  /** Without the one who makes the group. */
  participantIds: string[]
  memberContacts: PersonMatch[]
  avatarFile?: File
  coverFile?: File
  isPublic: boolean
  adminOnlyMessages: boolean
}

type NewChatRequest = DirectChatRequest | GroupRequest

/**
 * "listed": the group was made, but whoever asked has gone elsewhere.
 * "unanswered": the service may have made the group after all.
 */
export type NewChatOutcome = 'opened' | 'listed' | 'failed' | 'unanswered'

export type CreateChat = (request: NewChatRequest) => Promise<NewChatOutcome>
