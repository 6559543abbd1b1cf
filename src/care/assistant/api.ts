/*
 * Talks to the two services behind the practitioner's assistant: one keeps the threads, the other
 * the consent. Thread replies are read field by field from unknown data, so odd values become
 * defaults, and only a missing conversation reference is fatal to a row or a call.
 */
import { type RuntimeConfig, runtimeConfig } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import {
  fieldsOf,
  flagOf,
  listOf,
  nonEmptyTextOrNull,
  numberOf,
  textOf,
  textOrNull,
} from '#lib/readers.ts'
import {
  type AssistantThread,
  type AssistantThreadRef,
  PRACTITIONER_AI_CONSENT_VERSION,
  type PractitionerConsent,
} from './records.ts'

/**
 * Null drops the row from the list, since a thread without a reference cannot be opened.
 */
function normaliseThread(raw: unknown): AssistantThread | null {
  const row = fieldsOf(raw)
  const conversationRef = nonEmptyTextOrNull(row.conversationRef)
  if (!conversationRef) return null
  const preview = textOrNull(fieldsOf(row.lastMessage).preview)
  const unread = numberOf(row.unread)
  return {
    conversationRef,
    clientRef: nonEmptyTextOrNull(row.clientRef),
    lastMessage: preview === null ? null : { preview },
    lastActivityAt: textOf(row.lastActivityAt),
    unread: unread >= 1 ? unread : 0,
  }
}

export function createPractitionerAssistantClient(
  bases: Pick<RuntimeConfig, 'apiBaseUrl' | 'familybotApiBaseUrl'>,
  http: HttpClient,
) {
  const assistant = `${bases.apiBaseUrl}/chat-v2/practitioner-assistant`
  const consent = `${bases.familybotApiBaseUrl}/practitioner/me/consent`

  return {
    /** The thread about a child; without one, the general one. Asked again, the service answers the same. */
    async openThread(clientRef?: string | null): Promise<AssistantThreadRef> {
      // A null or empty clientRef sends no body at all, which asks for the general thread.
      const { data } = await http.post(assistant, clientRef ? { clientRef } : undefined)
      const reply = fieldsOf(data)
      const conversationRef = nonEmptyTextOrNull(reply.conversationRef)
      if (!conversationRef) throw new Error('chat: no practitioner assistant thread')
      return {
        conversationRef,
        created: flagOf(reply.created),
        clientRef: nonEmptyTextOrNull(reply.clientRef),
      }
    },

    listThreads: async () => listOf((await http.get(`${assistant}/threads`)).data, normaliseThread),

    getConsent: async () => (await http.get<PractitionerConsent>(consent)).data,

    async setConsent(action: 'accept' | 'withdraw'): Promise<PractitionerConsent> {
      // For a withdrawal this is false, and spreading false adds no field, so only the action is
      // sent.
      const version = action === 'accept' && { consent_version: PRACTITIONER_AI_CONSENT_VERSION }
      return (await http.put<PractitionerConsent>(consent, { action, ...version })).data
    },
  }
}

export const practitionerAssistantApi = createPractitionerAssistantClient(runtimeConfig, apiClient)
