/*
 * Answers over HTTP what members ask about their conversations, and takes their seen and delivered
 * marks over the socket. Places in a conversation are sequence numbers, and the cursors for
 * messages, media and search are such numbers, to be sent back as a bound of the next request.
 * Routes for a single conversation go through store.open, and the member it yields decides what
 * store.read returns. Both the signals and the receipts route heed the privacy setting for seen
 * marks.
 */
import { privacyOf } from '../account/service.ts'
import { Malformed, numeral, oneOf, optional, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import { searchable } from '../ground/search-text.ts'
import { signal } from '../ground/sockets.ts'
import { type ChatStore, isMutedAt, type Member } from './store.ts'
import type { ChatWire } from './wire.ts'

const HOUR_MS = 60 * 60 * 1000
const SEARCH_PAGE = 20
const LINK = /https?:\/\/[^\s<>"]+/gi

/**
 * Both forever and off have null because neither has an end; isMuted tells them apart once the
 * choice is stored.
 */
const MUTE_MS = {
  '1h': HOUR_MS,
  '8h': 8 * HOUR_MS,
  '1d': 24 * HOUR_MS,
  '1w': 7 * 24 * HOUR_MS,
  forever: null,
  off: null,
}

/**
 * Whatever was seen was also delivered, so this raises both marks.
 */
const SEEN = { event: 'chat:seen', marks: ['seenSeq', 'deliveredSeq'] } as const
const DELIVERED = { event: 'chat:delivered', marks: ['deliveredSeq'] } as const

/** What people read of their conversations, and how far they have come. */
export function createReading(ground: Ground, store: ChatStore, wire: ChatWire) {
  const { clock } = ground
  const path = (end = '') => `/chat-v2/conversations/:id${end}`
  const id = { id: text() }
  const paging = { beforeSeq: optional(numeral(0)), limit: optional(numeral(1, 101)) }

  /** Whoever hides what they have seen learns nothing about others either. */
  const hidesSeen = (uid: string) => !privacyOf(ground, uid).seenVisible

  function muteOf(member: Member) {
    const { muteUntil } = member
    // A timed mute that has run out reads as not muted. A mute without an end gives muted true and
    // muteUntil null.
    const muted = isMutedAt(clock.now(), member)
    return { muted, muteUntil: muted && muteUntil ? new Date(muteUntil).toISOString() : null }
  }

  function reach(
    { event, marks }: typeof SEEN | typeof DELIVERED,
    conversationId: string,
    uid: string,
    upToSeq?: number,
  ): void {
    const { conversation, member } = store.open(conversationId, uid)
    // Nobody can mark beyond the last message: upToSeq 55 with lastSeq 40 counts as 40.
    const seq = Math.min(upToSeq ?? conversation.lastSeq, conversation.lastSeq)
    // Marks only rise. With seenSeq 30 and deliveredSeq 40, seeing up to 40 changes seenSeq alone;
    // a late or repeated signal changes nothing and tells nobody.
    const risen = marks.filter((mark) => member[mark] < seq)
    if (risen.length === 0) return
    store.changeMember(member, Object.fromEntries(risen.map((mark) => [mark, seq])))
    const isTold = event === 'chat:delivered' || !hidesSeen(uid)
    if (isTold) wire.toReaders(conversationId, event, { userId: uid, upToSeq: seq })
  }

  /** All that a member can read before some place, the newest first. */
  function* before(member: Member, beforeSeq?: number) {
    // Zero means no bound. Batches of up to 200 follow, each below the last seq of the one before,
    // until one is empty. Being a generator, it reads the next batch only when asked, so a caller
    // that returns early spares the rest.
    let below = beforeSeq || undefined
    while (true) {
      const messages = store.read(member, { below, limit: 200 })
      yield* messages
      const last = messages.at(-1)
      if (!last) return
      below = last.seq
    }
  }

  return {
    routes: [
      route(
        'GET',
        '/chat-v2/conversations',
        {
          bearer: true,
          query: { limit: optional(numeral(1, 101)), cursor: optional(text()) },
        },
        ({ caller: { uid }, query: { limit = 100, cursor } }) => {
          const all = store.conversationsOf(uid)
          // The cursor is the id of the last conversation shown. With 250 of them and pages of
          // 100, the second page starts at index 100 and the third has a null cursor. An unknown
          // id gives -1 + 1, so the list starts over.
          const from = cursor ? all.findIndex((one) => one.id === cursor) + 1 : 0
          const page = all.slice(from, from + limit)
          return {
            conversations: page.map((one) => wire.describeConversation(one.id, uid)),
            nextCursor: from + limit < all.length ? page.at(-1)?.id : null,
          }
        },
      ),

      route(
        'GET',
        path('/messages'),
        { bearer: true, params: id, query: { ...paging, afterSeq: optional(numeral(0)) } },
        ({ caller, params, query: { beforeSeq, afterSeq, limit = 50 } }) => {
          if (beforeSeq !== undefined && afterSeq !== undefined) {
            throw new Malformed('query.afterSeq', 'does not go with beforeSeq')
          }
          const { member } = store.open(params.id, caller.uid)
          const oldestFirst = afterSeq !== undefined
          // Reads one message more than the page holds, just to learn whether there are others.
          const found = store.read(member, {
            above: afterSeq,
            below: beforeSeq,
            limit: limit + 1,
            oldestFirst,
          })
          const page = found.slice(0, limit)
          // Taken before the reversal, while the last entry is still the farthest one: the oldest
          // when going back, the newest with afterSeq. The page itself goes out oldest first
          // either way.
          const nextCursor = found.length > limit ? page.at(-1)?.seq : null
          if (!oldestFirst) page.reverse()
          return { messages: page.map(wire.describeMessage), nextCursor }
        },
      ),

      route('GET', path('/unread'), { bearer: true, params: id }, ({ caller, params }) => {
        const { conversation, member } = store.open(params.id, caller.uid)
        // For somebody who left, the conversation ends at leftSeq, however much was written since.
        return { lastSeq: member.leftSeq ?? conversation.lastSeq }
      }),

      route('GET', path('/receipts'), { bearer: true, params: id }, ({ caller, params }) => {
        store.open(params.id, caller.uid)
        // Somebody who hides their own seen mark gets an empty list. For others who hide theirs,
        // lastSeenSeq is given as 0 while the delivered mark stays as stored.
        const identitiesWithheld = hidesSeen(caller.uid)
        const others = store.membersOf(params.id).filter(({ uid }) => uid !== caller.uid)
        return {
          identitiesWithheld,
          receipts: (identitiesWithheld ? [] : others).map(({ uid, seenSeq, deliveredSeq }) => ({
            userId: uid,
            lastSeenSeq: hidesSeen(uid) ? 0 : seenSeq,
            lastDeliveredSeq: deliveredSeq,
          })),
        }
      }),

      route('GET', path('/mute'), { bearer: true, params: id }, ({ caller, params }) =>
        muteOf(store.open(params.id, caller.uid).member),
      ),

      route(
        'PUT',
        path('/mute'),
        {
          bearer: true,
          params: id,
          body: { duration: oneOf('1h', '8h', '1d', '1w', 'forever', 'off') },
        },
        ({ caller, params, body: { duration } }) => {
          const { member } = store.open(params.id, caller.uid)
          // Null passes through the && below unchanged, so forever and off both store no end.
          const delay = MUTE_MS[duration]
          store.changeMember(member, {
            isMuted: duration === 'off' ? 0 : 1,
            muteUntil: delay && clock.now() + delay,
          })
          return muteOf(store.open(params.id, caller.uid).member)
        },
      ),

      route(
        'GET',
        path('/media'),
        { bearer: true, params: id, query: paging },
        ({ caller, params, query: { beforeSeq, limit = 50 } }) => {
          const { member } = store.open(params.id, caller.uid)
          // The limit is looked at between messages, so a page may run over: at 49 items of 50, a
          // message with three attachments makes 52. The cursor is one above the first message
          // left out, as beforeSeq is exclusive: for seq 30 it is 31.
          const items: object[] = []
          for (const message of before(member, beforeSeq)) {
            const { messageId, createdAt, senderId, attachments, body, serverSeq } =
              wire.describeMessage(message)
            // A page ends between two messages, so that the next one can begin there.
            if (items.length >= limit) return { items, nextCursor: serverSeq + 1 }
            const from = { messageId, createdAt, senderId }
            for (const { fileId, ref: _ref, ...file } of attachments) {
              items.push({ ...from, ...file, attachmentId: fileId })
            }
            for (const url of body.match(LINK) ?? []) items.push({ ...from, kind: 'link', url })
          }
          return { items, nextCursor: null }
        },
      ),

      route(
        'GET',
        path('/search'),
        { bearer: true, params: id, query: { q: text(), beforeSeq: optional(numeral(1)) } },
        ({ caller, params, query: { q, beforeSeq } }) => {
          const { member } = store.open(params.id, caller.uid)
          const wanted = searchable(q)
          const matches: object[] = []
          for (const message of before(member, beforeSeq)) {
            const { messageId, serverSeq, senderId, body, createdAt, attachments } =
              wire.describeMessage(message)
            const [file] = attachments
            const isMatch = searchable(`${body}\n${file?.name ?? ''}`).includes(wanted)
            // Messages that do not match are passed over before the page is checked, so a cursor
            // is given only if a 21st match exists. If that one has seq 12, nextBeforeSeq is 13
            // and the next page begins with it.
            if (!isMatch || message.type !== 'text' || message.deletedAt !== null) continue
            if (matches.length >= SEARCH_PAGE) return { matches, nextBeforeSeq: serverSeq + 1 }
            const type = file?.kind ?? 'text'
            const fileName = file?.name
            matches.push({ messageId, serverSeq, senderId, type, body, fileName, createdAt })
          }
          return { matches, nextBeforeSeq: null }
        },
      ),
    ],

    handlers: [
      signal(
        '/chat-v2',
        'chat:seen',
        { conversationId: text(), upToSeq: wholeNumber(1, Number.MAX_SAFE_INTEGER) },
        ({ caller, body }) => reach(SEEN, body.conversationId, caller.uid, body.upToSeq),
      ),
      signal(
        '/chat-v2',
        'chat:delivered',
        { conversationId: text(), upToSeq: optional(wholeNumber(1, Number.MAX_SAFE_INTEGER)) },
        ({ caller, body }) => reach(DELIVERED, body.conversationId, caller.uid, body.upToSeq),
      ),
    ],
  }
}
