import type { Lab } from '../../../services/lab.ts'
import type { FakeClock } from '../../../services/testing/fake-clock.ts'
import type { MessagesReply } from '../conversations/conversations-client.ts'
import type { WireMessage } from '../messages/message-records.ts'
import type { Chance } from './chance.ts'
import { createLiveClient } from './live-client.ts'

/** What was in the list at the moment when everything up to a sequence was marked seen. */
interface SeenMark {
  upTo: number
  oldest: number
  held: ReadonlySet<string>
}

/** Somebody who does whatever people do in one conversation. */
export function createChatPerson(
  lab: Lab,
  clock: FakeClock,
  chance: Chance,
  phone: string,
  chat: string,
) {
  const client = createLiveClient(lab, clock)
  const { uid } = lab.driver.person(phone)
  /** The ids of the messages that were written, those that were discarded, and those hidden. */
  const written = new Set<string>()
  const discarded = new Set<string>()
  const hidden = new Set<string>()
  const seenMarks: SeenMark[] = []
  const faults: string[] = []
  let close: (() => void) | null = null
  let isLooking = true

  const { markSeen } = client.api
  client.api.markSeen = (conversationId, upTo) => {
    const messages = client.messages(chat)
    const oldest = Math.min(
      ...messages.map(({ serverSeq = Number.POSITIVE_INFINITY }) => serverSeq),
    )
    seenMarks.push({ upTo, oldest, held: new Set(messages.map(({ _id }) => _id)) })
    if (!close || !isLooking) faults.push(`${upTo} was marked seen while nobody looked`)
    markSeen(conversationId, upTo)
  }

  const listed = () =>
    client.messages(chat).filter(({ deletedAt, type }) => !deletedAt && type === 'text')
  const listedOwn = () => listed().filter(({ senderId }) => senderId === uid)
  const entries = () => client.outboxStore.getState().byConversation.get(chat) ?? []
  const ignore = () => undefined

  function look(where: 'away' | 'here'): void {
    isLooking = where === 'here'
    client.look(where)
  }

  const person = {
    phone,
    uid,
    client,
    written,
    discarded,
    hidden,
    seenMarks,
    faults,
    entries,

    openChat(): void {
      close ??= client.open(chat)
    },
    closeChat(): void {
      close?.()
      close = null
    },
    look,

    write(): void {
      client.readBack(false)
      const text = `${phone.slice(-1)}:${written.size}`
      written.add(client.outbox.enqueueOutgoingMessage({ conversationId: chat, text }))
    },
    writeForAMoment(): void {
      const expiresInMs = chance.between(5, 60) * 1000
      const message = { conversationId: chat, text: 'soon over', expiresInMs }
      client.outbox.enqueueOutgoingMessage(message)
    },
    edit(): void {
      const messageId = chance.pick(listedOwn())?._id
      if (!messageId || !close) return
      const newText = `edited ${chance.between(0, 999)}`
      client.actions.editMessage({ conversationId: chat, messageId, newText }).catch(ignore)
    },
    deleteForAll(): void {
      const messageId = chance.pick(listedOwn())?._id
      if (!messageId || !close) return
      client.actions.deleteMessage({ conversationId: chat, messageId }).catch(ignore)
    },
    deleteForMe(): void {
      const messageId = chance.pick(listed())?._id
      if (!messageId || !close) return
      hidden.add(messageId)
      client.actions.deleteMessage({ conversationId: chat, messageId, scope: 'me' }).catch(ignore)
    },
    react(): void {
      const messageId = chance.pick(listed())?._id
      if (!messageId || !close) return
      const reaction = chance.between(0, 5)
      client.actions
        .toggleReaction({ conversationId: chat, messageId, reaction, chatType: 'group' })
        .catch(ignore)
    },
    scrollBack(): void {
      client.readBack(true)
      if (close) client.reads.loadOlder(chat).catch(ignore)
    },
    /** Looks at a few of the loaded messages, or at all of them. */
    scrollSomewhere(): void {
      const from = chance.pick(client.messages(chat))?.serverSeq
      client.scrollTo(chat, from ? { from, below: from + chance.between(1, 20) } : null)
    },
    seeAll: () => client.scrollTo(chat, null),
    retryFailed(): void {
      for (const { messageId, status } of entries()) {
        if (status === 'failed') void client.outbox.retryOutboxEntry(chat, messageId)
      }
    },
    discardFailed(): void {
      const entry = entries().find(({ status }) => status === 'failed')
      if (!entry) return
      discarded.add(entry.messageId)
      client.outbox.discardOutboxEntry(chat, entry.messageId)
    },
    /** Presses "try again" where the messages could not be loaded. */
    retryReading(): void {
      for (const query of client.cache.getQueryCache().findAll({ queryKey: ['messages'] })) {
        if (query.state.status === 'error') void query.fetch().catch(ignore)
      }
    },

    /** All that the service holds for this person, from old to new. */
    async truth() {
      // A fault that nobody has met yet may be waiting for this reading.
      const read = (range: { beforeSeq?: number; limit: number }): Promise<MessagesReply> =>
        client.rest.getMessages(chat, range).catch(() => read(range))
      const all: WireMessage[] = []
      let beforeSeq: number | undefined
      do {
        const { messages, nextCursor } = await read({ beforeSeq, limit: 100 })
        all.unshift(...messages)
        beforeSeq = nextCursor ?? undefined
      } while (beforeSeq)
      return all
    },
  }
  return person
}

export type ChatPerson = ReturnType<typeof createChatPerson>
