import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { ASSISTANT_UID } from '../people/service.ts'
import { openThread } from './practitioner-threads.ts'
import { type ChatStore, directId } from './store.ts'
import type { ChatWire } from './wire.ts'

/** Who acts is named by a phone number, or is the assistant. */
type Who = string

/** What other people do in chats while a test looks on. */
export function createChatDriver(
  ground: Ground,
  store: ChatStore,
  wire: ChatWire,
  { sockets, person }: DriverTools,
) {
  const { db, clock, random } = ground
  const uidOf = (who: Who) => (who === 'assistant' ? ASSISTANT_UID : person(who).uid)

  function conversationOf(messageId: string): string {
    const message = store.message(messageId)
    if (!message) throw new Error(`There is no message ${messageId}`)
    return message.conversationId
  }

  return {
    direct: (one: Who, other: Who): string => directId(uidOf(one), uidOf(other)),

    /** Of a practitioner with the assistant, about a child or about none. */
    thread: (phone: string, childRef: string | null = null): string =>
      openThread(ground, store, person(phone).uid, childRef).conversationRef,

    group(title: string): string {
      const found = db.get<{ id: string }>('SELECT id FROM conversations WHERE title = ?', title)
      if (!found) throw new Error(`There is no group ${title}`)
      return found.id
    },

    /** The hours for which a group looked after a child are over. */
    endCare(conversationId: string): void {
      store.change(conversationId, { closedAt: clock.now() })
      wire.toMembers(conversationId, 'chat:conversation', {})
    },

    /** Another person at a client of their own. */
    as(who: Who) {
      const caller = { uid: uidOf(who), apc: 'family' }

      /** Does what a client does by sending this event, and fails when the service says no. */
      function act(event: string, payload: object): unknown {
        const answer = sockets.act('/chat-v2', caller, event, payload)
        const { ok, level, message } = Object(answer)
        if (ok === false || level === 'rejected') throw new Error(`${event}: ${message}`)
        return answer
      }

      const onMessage = (event: string, messageId: string, more: object) => {
        act(event, { conversationId: conversationOf(messageId), messageId, ...more })
      }

      return {
        act,
        send(conversationId: string, body: string, more: object = {}): string {
          const messageId = random.id()
          act('chat:append', { type: 'text', conversationId, messageId, body, ...more })
          return messageId
        },
        edit: (messageId: string, newText: string) =>
          onMessage('chat:edit', messageId, { newText }),
        remove: (messageId: string) => onMessage('chat:delete', messageId, { scope: 'everyone' }),
        react: (messageId: string, reaction: number) =>
          onMessage('chat:toggle-reaction', messageId, { reaction }),
        comment: (messageId: string, text: string) =>
          onMessage('chat:add-comment', messageId, { text }),
        type: (conversationId: string, state: 'start' | 'stop' = 'start') =>
          act('chat:activity', { conversationId, kind: 'typing', state }),
        see: (conversationId: string) =>
          act('chat:seen', { conversationId, upToSeq: store.find(conversationId)?.lastSeq }),
      }
    },
  }
}
