/*
 * Takes messages in, changes them and brings them to the people in a conversation. A sent message
 * passes the checks in append before write stores it, shows it on the sockets that hear the
 * conversation, notifies the other members, sets a timer if it expires and calls the listeners, in
 * that order. The group handlers call write directly, so the checks in append do not apply to
 * their system messages. Editing, deleting and reacting first look the message up through find.
 */
import { conferenceOf } from '../conference/store.ts'
import { listOf, Malformed, oneOf, optional, record, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { type Handler, signal } from '../ground/sockets.ts'
import { isBlockedFrom } from '../live/moderation.ts'
import { sendPush } from '../notifications/push.ts'
import { ASSISTANT_UID } from '../people/service.ts'
import { received, sentAttachments } from './attachments.ts'
import {
  type ChatStore,
  forbidden,
  isMutedAt,
  type Member,
  type Message,
  type NewMessage,
  notFound,
} from './store.ts'
import { wardenOf } from './warden.ts'
import { type ChatWire, previewOf } from './wire.ts'

const HOUR_MS = 60 * 60 * 1000

/**
 * Lets an empty body and line breaks through, because a message may consist of attachments alone;
 * append refuses it when both are missing.
 */
const anyText = text(/^.*$/s)
const ofMessage = { conversationId: text(), messageId: text() }

/** Told in words of its own, as no other refusal is. */
const appendRefusal: Handler['refusal'] = (code, message, { conversationId, messageId }) => ({
  level: 'rejected',
  conversationId,
  messageId,
  code,
  message,
})

/** Writing, and whatever happens to a message afterwards. */
export function createMessages(ground: Ground, store: ChatStore, wire: ChatWire) {
  const { db, clock, connections } = ground
  const listeners: ((message: Message) => void)[] = []

  function show(message: Message): void {
    const messages = [wire.describeMessage(message)]
    for (const connection of connections.hearing('/chat-v2', message.conversationId)) {
      connection.send('chat:messages', { messages })
    }
  }

  function notify(message: Message, mentions: string[]): void {
    const { id, conversationId, senderId } = message
    const notice = {
      messageId: id,
      conversationId,
      conversationType: store.find(conversationId)?.type,
      senderId,
      senderName: wire.describeMessage(message).senderName,
      messageText: previewOf(message),
    }
    const warden = wardenOf(ground, conversationId)
    // Where there is a warden, it decides for each person and learns whether they were mentioned;
    // without one, everybody but the sender is notified.
    const others = store
      .membersOf(conversationId)
      .filter(({ uid }) => uid !== senderId)
      .filter(({ uid }) => warden?.wantsNotice(uid, mentions.includes(uid)) ?? true)
    for (const connection of connections.of('/notifications', ...others.map(({ uid }) => uid))) {
      connection.send('notification:message', notice)
    }
    const { conversationType, senderName, messageText } = notice
    // Muting holds back the push only; the /notifications sockets have been sent the notice
    // already.
    for (const { uid } of others.filter((member) => !isMutedAt(clock.now(), member))) {
      sendPush(ground, uid, {
        title: senderName ?? '',
        body: messageText,
        conversationId,
        conversationType,
        data: {
          type: conversationType === 'room' ? 'room.message' : 'chat.message',
          ...(warden && { url: warden.path, apc: 'family' }),
        },
      })
    }
  }

  /** Gives a message its place and brings it to everybody. */
  function write(given: NewMessage, mentions: string[] = []): Message {
    const message = store.add(given)
    show(message)
    if (message.type !== 'system') notify(message, mentions)
    if (message.expiresAt !== null) {
      const { id, expiresAt, conversationId } = message
      // The timer sends word and does not touch the stored message. With expiresInMs 60000 the
      // readers hear chat:deleted about a minute after sending.
      ground.after(expiresAt - clock.now(), () => {
        wire.toReaders(conversationId, 'chat:deleted', { messageId: id, scope: 'me' })
      })
    }
    // Listeners run at once, in the order they were added. An exception in one stops the later
    // ones and reaches the caller of write, although the message is already stored and shown.
    for (const listen of listeners) listen(message)
    return message
  }

  /** A message that this member can see, for a change. */
  function find(messageId: string, member: Member): Message {
    const message = store.message(messageId)
    // Asks store.read for the one place of this message, between exclusive bounds: for seq 7,
    // above 6 and below 8. Whatever read withholds from this member is thus answered like a
    // missing message, and so is one from another conversation.
    const isThere =
      message?.conversationId === member.conversationId &&
      store.read(member, { above: message.seq - 1, below: message.seq + 1, limit: 1 }).length > 0
    if (!isThere) throw notFound()
    return message
  }

  const append = signal(
    '/chat-v2',
    'chat:append',
    {
      ...ofMessage,
      type: oneOf('text'),
      body: anyText,
      mentions: optional(listOf(text(), 50)),
      attachments: optional(sentAttachments),
      replyTo: optional(text()),
      expiresInMs: optional(wholeNumber(1000, HOUR_MS + 1)),
      clientMeta: optional(
        record({
          tz: text(),
          utcOffsetMinutes: wholeNumber(-1440, 1440),
          clientTimeIso: text(),
          sentAtUtc: text(),
        }),
      ),
    },
    ({ caller: { uid }, body: sent }) => {
      const { conversationId, messageId, body, attachments = [], replyTo, expiresInMs } = sent
      const accepted = { level: 'accepted', conversationId, messageId }
      // The id comes from the client, which lets it send again without writing twice: the same
      // sender, conversation and id get 'accepted' once more. This stands before the checks below,
      // so a retry succeeds even if the conversation has closed since.
      const before = store.message(messageId)
      if (before) {
        if (before.senderId === uid && before.conversationId === conversationId) return accepted
        throw new Malformed('messageId', 'is the id of another message')
      }
      if (!body.trim() && attachments.length === 0)
        throw new Malformed('body', 'must say something')
      if (sent.clientMeta && !conversationId.split(':').includes(ASSISTANT_UID)) {
        throw new Malformed('clientMeta', 'is only for the assistant')
      }
      const { conversation, member } = store.enter(conversationId, uid)
      if (conversation.closedAt !== null) {
        throw new Refusal(409, 'The care has ended', { code: 'CARE_GROUP_CLOSED' })
      }
      if (conversation.adminOnlyMessages && !member.isAdmin) {
        throw forbidden('Only admins write here')
      }
      const conference = conferenceOf(ground, conversationId)
      if (conference?.allowComments === false) throw forbidden('Comments are off in this room')
      if (conference && isBlockedFrom(ground, conversationId, uid)) {
        throw forbidden('You are blocked from this room')
      }
      wardenOf(ground, conversationId)?.checkWriter(uid, 'message')
      // For an unknown message the left side is undefined, which is not null either, so replies to
      // missing and to deleted messages are refused alike.
      if (replyTo && store.message(replyTo)?.deletedAt !== null) throw notFound()
      write(
        {
          id: messageId,
          conversationId,
          senderId: uid,
          body,
          attachments: JSON.stringify(attachments.map(received)),
          replyTo: replyTo ?? null,
          expiresAt: expiresInMs === undefined ? null : clock.now() + expiresInMs,
        },
        sent.mentions,
      )
      return accepted
    },
    appendRefusal,
  )

  const edit = signal(
    '/chat-v2',
    'chat:edit',
    { ...ofMessage, newText: text() },
    ({ caller: { uid }, body: { conversationId, messageId, newText } }) => {
      const message = find(messageId, store.enter(conversationId, uid).member)
      const { editableUntil } = wire.describeMessage(message)
      // The moment of editableUntil itself is already too late, and a message without one cannot
      // be edited at all.
      if (message.senderId !== uid || !editableUntil || Date.parse(editableUntil) <= clock.now()) {
        throw new Refusal(403, 'This message stays as it is', { code: 'NOT_EDITABLE' })
      }
      wardenOf(ground, conversationId)?.checkWriter(uid, 'addition')
      show(store.changeMessage(message, { body: newText, editedAt: clock.now() }))
      wire.toReaders(conversationId, 'chat:edited', { messageId, newText })
      return { ok: true }
    },
  )

  const remove = signal(
    '/chat-v2',
    'chat:delete',
    { ...ofMessage, scope: oneOf('everyone', 'me') },
    ({ caller: { uid }, body: { conversationId, messageId, scope } }) => {
      if (scope === 'me') {
        // Hiding concerns one person: the message stays for the others, and only this user's own
        // sockets are told, so that their other devices can drop it too.
        find(messageId, store.open(conversationId, uid).member)
        db.put('hiddenMessages', { uid, messageId })
        for (const connection of connections.of('/chat-v2', uid)) {
          connection.send('chat:deleted', { conversationId, messageId, scope })
        }
        return
      }
      const message = find(messageId, store.enter(conversationId, uid).member)
      if (message.senderId !== uid) throw forbidden('This is the message of somebody else')
      // The row stays, emptied, so its id remains taken: sending with that id again writes no new
      // message, and react and append refuse to react or reply to it.
      store.changeMessage(message, { body: '', attachments: '[]', deletedAt: clock.now() })
      db.run('DELETE FROM reactions WHERE messageId = ?', messageId)
      wire.toReaders(conversationId, 'chat:deleted', { messageId, scope })
    },
  )

  const react = signal(
    '/chat-v2',
    'chat:toggle-reaction',
    { ...ofMessage, reaction: wholeNumber(0, 32) },
    ({ caller: { uid }, body: { conversationId, messageId, reaction: code } }) => {
      const { member } = store.enter(conversationId, uid)
      if (find(messageId, member).deletedAt !== null) throw notFound()
      // Sending a code that already stands takes it back. The DELETE names no code, so it clears
      // whatever this person has on the message. The reactions are read again afterwards, so that
      // readers get the resulting state.
      const isTakenBack = wire.reactionsOf(messageId)[uid]?.includes(code)
      if (!isTakenBack) db.put('reactions', { messageId, uid, code })
      else db.run('DELETE FROM reactions WHERE messageId = ? AND uid = ?', messageId, uid)
      const reactions = wire.reactionsOf(messageId)
      wire.toReaders(conversationId, 'chat:reaction-toggled', { messageId, reactions })
      return { ok: true }
    },
  )

  return {
    write,
    handlers: [append, edit, remove, react],
    /** Hears of every new message. */
    onMessage(listener: (message: Message) => void): void {
      listeners.push(listener)
    },
  }
}

/**
 * Follows the object returned above, so a change there reaches whoever takes Messages as a
 * parameter, such as createGroups.
 */
export type Messages = ReturnType<typeof createMessages>
