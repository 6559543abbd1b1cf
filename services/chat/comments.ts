import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Handler, signal } from '../ground/sockets.ts'
import { personOf } from '../people/service.ts'
import { type ChatStore, forbidden, notFound } from './store.ts'
import { wardenOf } from './warden.ts'

interface Comment {
  id: string
  messageId: string
  authorId: string
  text: string
  createdAt: number
}

const topicOf = (messageId: string) => `comments ${messageId}`

/** The thread below a message. */
export function createComments(ground: Ground, store: ChatStore): Handler[] {
  const { db, clock, random, connections } = ground
  const ofMessage = { conversationId: text(), messageId: text() }

  const describe = ({ id, authorId, text: said, createdAt }: Comment) => ({
    commentId: id,
    authorId,
    authorName: personOf(ground, authorId)?.displayName,
    text: said,
    createdAt: new Date(createdAt).toISOString(),
    editedAt: null,
    deletedAt: null,
  })

  function check(conversationId: string, messageId: string): void {
    if (store.message(messageId)?.conversationId !== conversationId) throw notFound()
  }

  return [
    signal(
      '/chat-v2',
      'chat:add-comment',
      { ...ofMessage, text: text() },
      ({ caller: { uid }, body: { conversationId, messageId, text: said } }) => {
        if (store.enter(conversationId, uid).conversation.closedAt !== null) {
          throw forbidden('The care has ended')
        }
        wardenOf(ground, conversationId)?.checkWriter(uid, 'addition')
        check(conversationId, messageId)
        const comment = {
          id: random.id(),
          messageId,
          authorId: uid,
          text: said,
          createdAt: clock.now(),
        }
        db.put('comments', comment)
        const hearing = new Set([
          ...connections.hearing('/chat-v2', conversationId),
          ...connections.hearing('/chat-v2', topicOf(messageId)),
        ])
        for (const connection of hearing) {
          connection.send('chat:comment-added', { conversationId, messageId, ...describe(comment) })
        }
      },
    ),

    signal('/chat-v2', 'chat:get-comments', ofMessage, ({ caller, body, connection }) => {
      store.open(body.conversationId, caller.uid)
      check(body.conversationId, body.messageId)
      const comments = db
        .all<Comment>(
          'SELECT * FROM comments WHERE messageId = ? ORDER BY createdAt, rowid',
          body.messageId,
        )
        .map(describe)
      connection.send('chat:comments', { ...body, comments })
    }),

    signal('/chat-v2', 'chat:subscribe-comments', { messageId: text() }, (sent) => {
      const message = store.message(sent.body.messageId)
      if (!message) throw notFound()
      store.open(message.conversationId, sent.caller.uid)
      sent.connection.topics.set(topicOf(message.id), 1)
    }),

    signal('/chat-v2', 'chat:unsubscribe-comments', { messageId: text() }, (sent) => {
      sent.connection.topics.delete(topicOf(sent.body.messageId))
    }),
  ]
}
