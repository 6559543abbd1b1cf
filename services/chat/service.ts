import { BASES } from '../ground/config.ts'
import { oneOf, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { signal } from '../ground/sockets.ts'
import { createAssistant } from './assistant.ts'
import { createComments } from './comments.ts'
import { createChatDriver } from './driver.ts'
import { createFamily, familySchema } from './family.ts'
import { createGroups } from './groups.ts'
import { createMessages } from './messages.ts'
import { createPractitionerThreads } from './practitioner-threads.ts'
import { createReading } from './reading.ts'
import { keeperOfConversations } from './rooms.ts'
import { seedConversations } from './seed/conversations.ts'
import { seedFamily } from './seed/family.ts'
import { seedThreads } from './seed/threads.ts'
import { chatSchema, createChatStore } from './store.ts'
import { createChatWire } from './wire.ts'

/** Everything that people say to each other in writing. */
export function createChat(ground: Ground) {
  const store = createChatStore(ground)
  const wire = createChatWire(ground, store)
  const messages = createMessages(ground, store, wire)
  const reading = createReading(ground, store, wire)
  ground.roomKeepers.add(keeperOfConversations(store))
  const ofConversation = { conversationId: text() }

  return {
    base: BASES.apiBaseUrl,
    schema: chatSchema + familySchema,
    seed() {
      seedConversations(ground)
      seedFamily(ground)
      seedThreads(ground)
    },
    routes: [
      ...reading.routes,
      ...createFamily(ground, store, messages),
      ...createPractitionerThreads(ground, store, wire),
      ...createAssistant(ground, store, wire, messages),
    ],
    handlers: [
      signal('/chat-v2', 'chat:subscribe', ofConversation, ({ caller, connection, body }) => {
        store.open(body.conversationId, caller.uid)
        connection.topics.set(body.conversationId, 1)
        return { ok: true }
      }),

      signal('/chat-v2', 'chat:unsubscribe', ofConversation, ({ connection, body }) => {
        connection.topics.delete(body.conversationId)
      }),

      signal(
        '/chat-v2',
        'chat:activity',
        {
          ...ofConversation,
          kind: oneOf('typing', 'voice', 'media'),
          state: oneOf('start', 'stop'),
        },
        ({ caller: { uid }, body: { conversationId, ...activity } }) => {
          store.enter(conversationId, uid)
          wire.toMembers(conversationId, 'chat:activity', { userId: uid, ...activity }, uid)
        },
      ),

      ...messages.handlers,
      ...reading.handlers,
      ...createComments(ground, store),
      ...createGroups(ground, store, wire, messages),
    ],
    driver: (tools) => createChatDriver(ground, store, wire, tools),
  } satisfies Service
}
