import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient, HttpOptions } from '#core/http/http-client.ts'
import type { CallKind } from '#core/live/call-slot.ts'
import type { CallRecord } from '#core/records/call.ts'
import { speakForThisPerson } from '#core/session/last-token.ts'
import { parseCallChip } from '#lib/messages/call-chip.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { type Fields, fieldsOf, requiredRecord } from '#lib/readers.ts'
import { asTurnServer, type TurnServer } from '#live/sfu/relay.ts'
import { createConversationsClient } from '#realtime/conversations/conversations-client.ts'
import { createMessagePageFetcher } from '#realtime/conversations/message-page-fetcher.ts'
import { asCallRecord } from './records.ts'

export interface CallAnswer {
  call: CallRecord | null
  turn: TurnServer | null
}

const callsUrl = `${apiBaseUrl}/calls`

const read = async (path: string, http: Pick<HttpClient, 'get'> = apiClient) =>
  requiredRecord((await http.get(`${callsUrl}/${path}`)).data)

async function post(path: string, body?: Fields, options?: HttpOptions): Promise<CallAnswer> {
  const { data } = await apiClient.post(`${callsUrl}/${path}`, body, options)
  const { call, turn } = fieldsOf(data)
  return { call: asCallRecord(call), turn: asTurnServer(turn) }
}

const act = async (callId: string, action: string, body?: Fields, options?: HttpOptions) =>
  post(`${pathSegment(callId)}/${action}`, body, options)

/** Refused with 409 while the other side is in a call. */
export const inviteCall = (conversationId: string, kind: CallKind) =>
  post('invite', { conversationId, kind })

export const acceptCall = (callId: string) => act(callId, 'accept')

/** The ways out of a call, for whoever is signed in now. They stay open after a sign-out. */
export function waysOut() {
  const as = speakForThisPerson()
  const wayOut = (action: string) => async (callId: string) => {
    await act(callId, action, undefined, { ...as(), keepalive: true })
  }
  const http: HttpClient = {
    ...apiClient,
    get: (url, options) => apiClient.get(url, { ...options, ...as() }),
  }
  const { conversationsRestApi } = createConversationsClient(http, apiBaseUrl)
  const { fetchPage } = createMessagePageFetcher(conversationsRestApi)
  return {
    declineCall: wayOut('decline'),
    /** The caller gives up a call that still rings. */
    cancelCall: wayOut('cancel'),
    /** Somebody leaves a call that was answered. */
    reportCallEnded: wayOut('ended'),
    readActiveCall: (conversationId: string) => readActiveCall(conversationId, http),
    /** Whether some device has written the message about this call. */
    async tellsOfCall(conversationId: string, callId: string): Promise<boolean> {
      const { messages } = await fetchPage(conversationId)
      return messages.some(({ text }) => parseCallChip(text)?.callId === callId)
    },
  }
}

export const requestVideoUpgrade = async (callId: string) =>
  (await act(callId, 'upgrade-request')).call

export const cancelVideoUpgrade = async (callId: string) =>
  (await act(callId, 'upgrade-cancel')).call

export const respondVideoUpgrade = async (callId: string, accept: boolean) =>
  (await act(callId, 'upgrade-response', { accept })).call

/** The call that rings for the signed-in person. */
export const fetchPendingCall = async () => asCallRecord((await read('pending')).call)

/** Null only when the service says that the conversation has no call. */
export const readActiveCall = async (conversationId: string, http?: Pick<HttpClient, 'get'>) =>
  asCallRecord((await read(`active/${pathSegment(conversationId)}`, http)).call)

/** The call that somebody may be offered to join; a question that fails counts as no call. */
export const fetchActiveCall = (conversationId: string) =>
  readActiveCall(conversationId).catch(() => null)
