import type { Namespace } from '../ground/connections.ts'
import type { Ground } from '../ground/ground.ts'
import type { Sockets } from '../ground/sockets.ts'
import { ASSISTANT_UID } from '../people/service.ts'
import { createChatStore, directId } from './store.ts'

/** Who acts is named by a phone number, or is the assistant. */
type Who = string

/** What other people do in chats while a test looks on. */
export function createChatDriver(ground: Ground, sockets: Sockets) {
  const { db, random, accounts, connections } = ground
  const store = createChatStore(ground)

  function uidOf(who: Who): string {
    const uid = who === 'assistant' ? ASSISTANT_UID : accounts.byPhone(who)?.uid
    if (!uid) throw new Error(`Nobody has the number ${who}`)
    return uid
  }

  function conversationOf(messageId: string): string {
    const message = store.message(messageId)
    if (!message) throw new Error(`There is no message ${messageId}`)
    return message.conversationId
  }

  return {
    direct: (one: Who, other: Who): string => directId(uidOf(one), uidOf(other)),

    group(title: string): string {
      const found = db.get<{ id: string }>('SELECT id FROM conversations WHERE title = ?', title)
      if (!found) throw new Error(`There is no group ${title}`)
      return found.id
    },

    /** The hours for which a group looked after a child are over. */
    endCare(conversationId: string): void {
      store.change(conversationId, { closedAt: ground.clock.now() })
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

    /** Says something to all open clients of a person that no service here says by itself. */
    tell(who: Who, namespace: Namespace, event: string, payload: object): void {
      for (const connection of connections.of(namespace, uidOf(who)))
        connection.send(event, payload)
    },

    /** The sockets of one person, or of everybody, break or are closed by the services. */
    cutSockets: (who?: Who, how: 'broken' | 'ended' = 'broken') =>
      sockets.cut(who && uidOf(who), how),
  }
}
