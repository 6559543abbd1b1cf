/*
 * Serves the HTTP routes with which practitioners open and list their threads with the assistant.
 * A thread is a direct conversation plus an assistantThreads row that ties it to a practitioner
 * and a clientRef. The first route opens one through openThread after checking the connection to
 * the child, and the second lists them with their latest activity.
 */
import { createCareConnections } from '../care/connections.ts'
import { optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, type Route, route } from '../ground/router.ts'
import { ASSISTANT_UID } from '../people/service.ts'
import { type ChatStore, forbidden } from './store.ts'
import type { ChatWire } from './wire.ts'

/** The thread about this child, or about none; it begins when it is first asked for. */
export function openThread(
  { db }: Ground,
  store: ChatStore,
  uid: string,
  clientRef: string | null,
) {
  // Null equals null here, so the thread about no child is found again like any other. Asking
  // twice gives created true and then false, with the same conversationRef.
  const found = store.threadsOf(uid).find((thread) => thread.clientRef === clientRef)
  if (found) return { conversationRef: found.conversationId, created: false, clientRef }
  // The conversation is created first because its id goes into the assistantThreads row.
  const { id } = store.create({ type: 'direct' }, [uid, ASSISTANT_UID])
  db.put('assistantThreads', { conversationId: id, uid, clientRef })
  return { conversationRef: id, created: true, clientRef }
}

/** A practitioner talks with the assistant about each child apart. */
export function createPractitionerThreads(
  ground: Ground,
  store: ChatStore,
  wire: ChatWire,
): Route[] {
  const connections = createCareConnections(ground)
  const base = '/chat-v2/practitioner-assistant'

  function practitionerOf({ uid, apc }: Caller): string {
    if (apc !== 'practitioner') throw forbidden('This assistant serves practitioners')
    return uid
  }

  return [
    route(
      'POST',
      base,
      { bearer: true, body: { clientRef: optional(text(/^journey:.+$/)) }, mayBeEmpty: true },
      ({ caller, body: { clientRef } }) => {
        const uid = practitionerOf(caller)
        // An ended connection counts: what was said about a former client stays readable.
        if (clientRef && connections.between(uid, clientRef).length === 0) {
          throw new Refusal(404, 'This child is no client of yours', { code: 'NOT_FOUND' })
        }
        // A missing clientRef becomes null, the thread about no child. With an ended connection
        // the thread still opens, but answerToPractitioner then replies that access has ended.
        return openThread(ground, store, uid, clientRef ?? null)
      },
    ),

    route('GET', `${base}/threads`, { bearer: true }, ({ caller }) =>
      store.threadsOf(practitionerOf(caller)).map(({ conversationId, uid, clientRef }) => {
        const { lastMessage, lastActivityAt, unread } = wire.describeConversation(
          conversationId,
          uid,
        )
        return { conversationRef: conversationId, clientRef, lastMessage, lastActivityAt, unread }
      }),
    ),
  ]
}
