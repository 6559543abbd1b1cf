/*
 * Runs a chat client against a simulated server and checks that a conversation ends up complete,
 * current and rightly marked as seen, through lost connections, failed or slow readings and hidden
 * pages. Before each test one person's client connects and opens a direct chat; the tests then act
 * as the other person through the lab's driver, inject faults, move the fake clock and compare
 * what the client holds. The delays of the faults and the steps of the clock belong together:
 * changing one can make a test pass without meeting its case.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { refreshEverything } from '#core/cache/refresh-everything.ts'
import { wait } from '#core/page/clock.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { toMessageAttachment } from '#uploads/sending/uploaded-file.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { createConversationListLoader } from '../conversations/conversation-list.ts'
import type { WireMessage } from '../messages/message-records.ts'
import { createChatClient } from '../messages/testing/chat-client.ts'
import { createLiveClient, type LiveClient } from '../testing/live-client.ts'

let clock: FakeClock
let lab: Lab
let client: LiveClient
let chat: string
let close: () => void
let amir: ReturnType<Lab['driver']['as']>

const lastTexts = (count: number) => client.texts(chat).slice(-count)
/**
 * Asks through a second client, signed in as the other person, so the answer cannot come from the
 * state of the client under test.
 */
const seenByMaryam = async () => {
  const other = createChatClient(lab, clock)
  other.signIn(AMIR)
  return (await other.settings.getReceipts(chat))[0]?.lastSeenSeq
}
/**
 * A message without a number counts as 0; an empty list gives minus infinity.
 */
const highest = () => Math.max(...client.messages(chat).map(({ serverSeq = 0 }) => serverSeq))
/**
 * Returns the ids in the order of sending, so that `ids[n]` belongs to the text "number n". The
 * client has received nothing yet when this returns.
 */
const sendMany = (count: number) =>
  Array.from({ length: count }, (_, index) => amir.send(chat, `number ${index}`))

beforeEach(async () => {
  clock = createFakeClock()
  lab = createLab({ clock, seed: 1 })
  client = createLiveClient(lab, clock)
  chat = lab.driver.direct(MARYAM, AMIR)
  amir = lab.driver.as(AMIR)
  await client.connect(MARYAM)
  close = client.open(chat)
  await clock.settle()
})

afterEach(() => {
  // Holds for each test: whatever else it checks, the lab must have found nothing to complain
  // about.
  expect(lab.complaints).toEqual([])
  lab.close()
})

it('shows, tells and marks what arrives while somebody looks', async () => {
  amir.send(chat, 'one')
  await clock.settle()
  expect(lastTexts(1)).toEqual(['one'])
  expect(client.rung).toHaveLength(1)
  expect(await seenByMaryam()).toBe(highest())

  client.levels.setConversationNotifyLevel(chat, 'muted')
  amir.send(chat, 'two')
  await clock.settle()
  // A muted chat still shows the message, but the count of rings stays at 1.
  expect([lastTexts(1), client.rung.length]).toEqual([['two'], 1])
})

it('leaves no gap after a lost connection, though a page of the catch-up fails', async () => {
  const before = highest()
  lab.driver.restart(2000)
  await clock.settle()
  const missed = Array.from({ length: 140 }, (_, index) => `missed ${index}`)
  for (const text of missed) amir.send(chat, text)

  lab.driver.fault({ path: /messages$/, twice: true, times: 2 })
  // Makes one reading of the catch-up fail, so that it stops part of the way through the 140
  // messages.
  lab.driver.fault({ path: /messages$/, answer: { status: 500 } })
  while (!client.socket.isConnected()) await clock.advance(100)
  amir.send(chat, 'live')
  await clock.settle()
  expect(lastTexts(101)).toEqual([...missed.slice(0, 100), 'live'])
  // The mark stops at the gap: "live" is number `before + 141`, but the 40 messages ahead of it
  // have not come yet, so only the 100 that were read count.
  expect(await seenByMaryam()).toBe(before + 100)

  await clock.advance(5000)
  // The failed page is tried again without any new event, and its messages go in before "live",
  // which was there first.
  expect(lastTexts(141)).toEqual([...missed, 'live'])
  expect(await seenByMaryam()).toBe(before + 141)
})

it('marks nothing seen behind the back of a hidden page', async () => {
  const before = highest()
  client.look('away')
  amir.send(chat, 'hello?')
  await clock.advance(60_000)
  // Even a whole minute makes no difference while the page is hidden: no ring, and the mark stays
  // where it was.
  expect([client.rung.length, await seenByMaryam()]).toEqual([0, before])

  client.look('here')
  await clock.settle()
  expect(lastTexts(1)).toEqual(['hello?'])
  expect(await seenByMaryam()).toBe(before + 1)
})

it('shows what disappears for its whole time, though the clock of the device is ahead', async () => {
  close()
  // A message that lives 30 s would already seem expired on arrival to a device 40 s ahead, if it
  // compared the times directly.
  client = createLiveClient(lab, { ...clock, now: () => clock.now() + 40_000 })
  await client.connect(MARYAM)
  const disappear = (text: string) => amir.send(chat, text, { expiresInMs: 30_000 })
  disappear('read')
  await clock.advance(10_000)
  close = client.open(chat)
  await clock.settle()
  expect(lastTexts(1)).toEqual(['read'])

  // Sent about 10 s after "read", so it should go about 10 s later. At 29 s both are still there,
  // at 39 s only this one, and at 41 s neither.
  disappear('heard')
  await clock.advance(19_000)
  expect(lastTexts(2)).toEqual(['read', 'heard'])
  expect(await seenByMaryam()).toBe(highest())
  await clock.advance(10_000)
  expect(lastTexts(1)).toEqual(['heard'])
  await clock.advance(2000)
  expect(lastTexts(1)).not.toEqual(['heard'])
})

it('counts nothing as unread that is on screen, whatever an older answer says', async () => {
  client.look('away')
  amir.send(chat, 'hello?')
  // Holds the answer back for 3 s, while the page is looked at again after 1 s. The answer was
  // thus asked for before the message was seen, and arrives after.
  lab.driver.fault({ path: '/conversations', delay: 3000 })
  const { fetchAll } = createConversationListLoader(client.rest)
  const reading = client.cache.fetchQuery({
    queryKey: queryKeys.conversations.list(),
    queryFn: () => fetchAll(),
  })
  await clock.advance(1000)
  client.look('here')
  await clock.advance(5000)
  const isOpen = ({ conversationId }: Conversation) => conversationId === chat
  // The answer itself still counts the message as unread; it is the list in the cache that must
  // say 0.
  expect((await reading).conversations.find(isOpen)?.unreadCount).toBe(1)
  const list = client.cache.getQueryData<ConversationList>(queryKeys.conversations.list())
  expect(list?.conversations.find(isOpen)?.unreadCount).toBe(0)
})

it('brings edits, deletions and reactions that a lost connection has kept back', async () => {
  const [edited, deleted, liked] = ['edit me', 'delete me', 'like me'].map((text) =>
    amir.send(chat, text),
  ) as [string, string, string]
  await clock.settle()
  // Cut before the changes are made, so that no live event can bring them; they have to come once
  // the client has reconnected.
  lab.driver.cutSockets(MARYAM)
  await clock.settle()
  amir.edit(edited, 'edited')
  amir.remove(deleted)
  amir.react(liked, 2)
  await clock.advance(5000)
  // A deleted message keeps its place with an empty text, so the three stay in order.
  expect(lastTexts(3)).toEqual(['edited', '', 'like me'])
  expect(client.messages(chat).at(-1)?.reactions).toHaveLength(1)
})

it('does not take a live message for the whole conversation when the first reading fails', async () => {
  lab.driver.fault({ path: /messages$/, answer: { status: 500 } })
  const group = lab.driver.group('همراهان نیکا')
  client.open(group)
  await clock.settle()
  // Nothing is shown after the failed reading, which is the state in which a live message could be
  // mistaken for the whole list.
  expect(client.messages(group)).toEqual([])
  amir.send(group, 'new')
  await clock.settle()
  // A list holding just "new" would fail here: its arrival must also lead to the history being
  // read.
  expect(client.messages(group).length).toBeGreaterThan(5)
  expect(client.texts(group).at(-1)).toBe('new')
})

it('reads a chat that was opened while the services were away as soon as they are back', async () => {
  const group = lab.driver.group('همراهان نیکا')
  lab.driver.restart(20_000)
  client.open(group)
  await clock.advance(10_000)
  expect(client.messages(group)).toEqual([])
  // Waits for the connection and hardly longer: a big step of the clock here would hide a reading
  // that came only with some later retry.
  while (!client.socket.isConnected()) await clock.advance(100)
  await clock.settle()
  expect(client.messages(group).length).toBeGreaterThan(5)
})

it('keeps a message on its way until the list holds it', async () => {
  const entries = () => client.outboxStore.getState().byConversation.get(chat) ?? []
  client.outbox.enqueueOutgoingMessage({ conversationId: chat, text: 'mine' })
  // Stands in the outbox at once, before anything has been sent or answered.
  expect(entries()).toHaveLength(1)
  await clock.settle()
  // The entry has gone and the list holds the text, so the message is never shown by both in the
  // end; one's own message does not ring.
  expect([entries().length, lastTexts(1), client.rung.length]).toEqual([0, ['mine'], 0])
})

it('takes a message away from the one who deleted it, and leaves a trace for everybody', async () => {
  const [first, second] = [amir.send(chat, 'first'), amir.send(chat, 'second')]
  await clock.settle()
  lab.driver.as(MARYAM).act('chat:delete', { conversationId: chat, messageId: first, scope: 'me' })
  amir.remove(second)
  await clock.settle()
  // Reads the chat anew, so that the checks hold for what the server has stored and not just for
  // the live events.
  await client.read(chat)
  expect(client.messages(chat).some(({ _id }) => _id === first)).toBe(false)
  // Deleting for oneself removes the message altogether, while a deletion for everybody leaves an
  // empty text and the time of deletion.
  expect(client.messages(chat).at(-1)).toMatchObject({ _id: second, text: '' })
  expect(client.messages(chat).at(-1)?.deletedAt).toBeTruthy()
})

it('takes back a reaction that got lost, though looking it up fails at first', async () => {
  const messageId = amir.send(chat, 'like me')
  await clock.settle()
  // The request never reaches the server, so no reaction is stored there, and none may be left
  // here in the end.
  lab.driver.fault({ event: 'chat:toggle-reaction', lose: 'request' })
  const liked = { conversationId: chat, messageId, reaction: 2, chatType: 'group' as const }
  const done = client.actions.toggleReaction(liked)
  const reactions = () => client.messages(chat).at(-1)?.reactions.length
  // Shown at once, before any answer could have come.
  expect(reactions()).toBe(1)
  // Spoils the first attempt to look up what became of the reaction, so only a later one can
  // settle it.
  lab.driver.fault({ path: /messages$/, answer: { status: 500 } })
  await clock.advance(15_000)
  await done
  await clock.advance(5000)
  expect(reactions()).toBe(0)
})

it.each([1000, 3000])(
  'misses nothing while its subscription is %i ms on its way',
  async (delay) => {
    const group = lab.driver.group('همراهان نیکا')
    const { emit } = client.socket
    // Delays only the subscription and lets every other event through at once. It returns true
    // straight away, as if the event had been sent.
    client.socket.emit = (event, ...args) => {
      if (event !== 'chat:subscribe') return emit(event, ...args)
      clock.setTimeout(() => emit(event, ...args), delay)
      return true
    }
    // The list comes at once; what is read next is true when it is asked for, and comes late.
    lab.driver.fault({ path: /messages$/, twice: true })
    // The two delays tested, 1000 and 3000 ms, lie on either side of these 2000 ms, so the
    // subscription goes out once before this reading has come and once after.
    lab.driver.fault({ path: /messages$/, delay: 2000 })
    client.open(group)
    // Stops one millisecond before the subscription leaves: the message is sent while the server
    // does not yet know that this client listens, so a reading has to bring it.
    await clock.advance(delay - 1)
    amir.send(group, 'in between')
    await clock.advance(5000)
    expect(client.texts(group).at(-1)).toBe('in between')
  },
)

it.each([{ answer: { ok: false } }, { lose: 'request' as const }])(
  'subscribes again, ever more slowly, after %j',
  async (fault) => {
    close()
    const subscribe = vi.spyOn(client.api, 'subscribe')
    // Covers exactly three tries, so that the fourth is the first to succeed.
    lab.driver.fault({ event: 'chat:subscribe', times: 3, ...fault })
    client.open(chat)
    await clock.advance(13_000)
    amir.send(chat, 'meanwhile')
    // Three tries fit into 13 s, and the fourth falls later, because the waits grow.
    expect(subscribe).toHaveBeenCalledTimes(3)
    await clock.advance(120_000)
    // The count of 4 also shows that the tries end with the first success: no fifth follows in the
    // two minutes.
    expect([lastTexts(1), subscribe.mock.calls.length]).toEqual([['meanwhile'], 4])
  },
)

it('comes back to life when only a notice tells of a message', async () => {
  client.notifications.connect(client.tab.state().token ?? '')
  await clock.settle()
  const subscribe = vi.spyOn(client.api, 'subscribe')
  amir.send(chat, 'heard')
  await clock.advance(5000)
  // A notice for a message that also came live must not lead to a new subscription.
  expect(subscribe).not.toHaveBeenCalled()

  // Ends the subscription through the api, without closing the chat, so the client still has it
  // open but hears nothing live.
  client.api.unsubscribe(chat)
  await clock.settle()
  amir.send(chat, 'noticed')
  await clock.advance(1000)
  amir.send(chat, 'live')
  await clock.settle()
  // The notice brought "noticed" into the list and also renewed the subscription, for "live" then
  // came as well.
  expect(lastTexts(2)).toEqual(['noticed', 'live'])
})

describe('a late copy of a message', () => {
  /** Opens the chat, and keeps its next broadcast back. Returns how to let that arrive. */
  async function reopenWithSlowBroadcast(isAlsoOnTime: boolean) {
    // Opened anew because the replaced `onMessages` has to be in place before the chat starts to
    // listen.
    close()
    const { onMessages } = client.api
    let arrive: (() => void) | undefined
    client.api.onMessages = (hear) =>
      onMessages((messages: WireMessage[]) => {
        // While `arrive` is unset this is the first broadcast, which passes only if it should also
        // be on time. All later ones pass.
        if (arrive || isAlsoOnTime) hear(messages)
        // Keeps the first broadcast only, with the messages as they were before any change.
        arrive ??= () => hear(messages)
      })
    client.open(chat)
    await clock.settle()
    return () => arrive?.()
  }

  it.each([
    ['an edit', true, (id: string) => amir.edit(id, 'edited'), { text: 'edited' }],
    ['a reaction', true, (id: string) => amir.react(id, 2), { reactions: [{ reaction: 2 }] }],
    ['a deletion', true, (id: string) => amir.remove(id), { text: '' }],
    ['a deletion that came first', false, (id: string) => amir.remove(id), { text: '' }],
  ])('does not undo %s', async (_what, isAlsoOnTime, act, shown) => {
    const arrive = await reopenWithSlowBroadcast(isAlsoOnTime)
    const id = amir.send(chat, 'first')
    await clock.advance(1000)
    act(id)
    await clock.advance(1000)
    // Delivers the message as first sent, after the change has already been made known.
    arrive()
    expect(client.messages(chat).at(-1)).toMatchObject({ _id: id, ...shown })
  })
})

it('brings what has changed in older pages during an absence, and loads no more of them', async () => {
  const [edited = '', deleted = ''] = sendMany(180)
  await clock.settle()
  const { length } = client.messages(chat)
  client.look('away')
  await clock.settle()
  amir.edit(edited, 'edited')
  amir.remove(deleted)
  // Lets the first reading through, so that the failure below meets the one after it.
  lab.driver.fault({ path: /messages$/, delay: 0 })
  lab.driver.fault({ path: /messages$/, answer: { status: 500 } })
  client.look('here')
  await clock.advance(10_000)
  expect(lastTexts(180).slice(0, 3)).toEqual(['edited', '', 'number 2'])
  // Older pages are renewed only as far as they had been loaded; the same length shows that none
  // was added.
  expect(client.messages(chat)).toHaveLength(length)
})

it('reads after an absence only what is in view far back, and the rest once it comes into view', async () => {
  const ids = sendMany(600)
  await clock.settle()
  // Gives NaN for a message that is not loaded, which equals no place.
  const placeOf = (index: number) =>
    client.messages(chat).find(({ _id }) => _id === ids[index])?.serverSeq ?? Number.NaN
  const look = (index: number) =>
    client.scrollTo(chat, { from: placeOf(index), below: placeOf(index) + 5 })
  const textOf = (index: number) =>
    client.messages(chat).find(({ _id }) => _id === ids[index])?.text
  look(40)
  client.look('away')
  await clock.settle()
  // Edits one message in view and one far from it, both while the page is away and hears nothing.
  for (const index of [40, 300]) amir.edit(ids[index] ?? '', 'edited')
  const renewOlder = vi.spyOn(client.reads, 'renewOlder')
  client.look('here')
  // As the page does after more than a minute.
  void refreshEverything(client.cache)
  await clock.advance(10_000)
  // The edit outside the view is still unknown, and that is intended: reading all that lies
  // between would cost many requests after each absence.
  expect([textOf(40), textOf(300)]).toEqual(['edited', 'number 300'])
  expect(renewOlder).toHaveBeenCalledTimes(1)

  look(300)
  await clock.advance(10_000)
  expect(textOf(300)).toBe('edited')
  look(40)
  await clock.advance(10_000)
  // Going back to the first place asks for nothing, since it was renewed already; the second call
  // was the one for message 300.
  expect(renewOlder).toHaveBeenCalledTimes(2)
})

it('brings an older page up to date that was on its way while a change was missed', async () => {
  const ids = sendMany(180)
  await clock.settle()
  close()
  client.reads.trim(chat)
  client.open(chat)
  await clock.advance(1000)
  const { length } = client.messages(chat)
  // The third message before the oldest one loaded: with 50 loaded those begin at index 130, and
  // this is 127. It lies in the page requested next.
  const sought = ids[180 - length - 3] ?? ''
  // The page is read as it stood before the edit but arrives long after it, when the client has
  // already come back.
  lab.driver.fault({ path: /messages$/, delay: 8000 })
  const loading = client.reads.loadOlder(chat)
  await clock.advance(1000)
  client.look('away')
  await clock.settle()
  amir.edit(sought, 'edited')
  client.look('here')
  await clock.advance(10_000)
  await loading
  client.scrollTo(chat, null)
  await clock.advance(1000)
  expect(client.messages(chat).find(({ _id }) => _id === sought)?.text).toBe('edited')
})

it('reads an older page again in which a message was edited meanwhile, though only the edit is told', async () => {
  close()
  // New messages are never told to this client, so that only the edit itself can show that the
  // page is out of date.
  client.api.onMessages = () => () => {}
  const [edited = ''] = sendMany(70)
  client.open(chat)
  await clock.advance(1000)
  await client.reads.loadOlder(chat)
  client.look('away')
  await clock.settle()
  // Taken before the spy is set, so that the replacement below can still call the real method.
  const { renewOlder } = client.reads
  vi.spyOn(client.reads, 'renewOlder').mockImplementationOnce(async (...place) => {
    const below = await renewOlder(...place)
    amir.edit(edited, 'edited')
    // Gives the news of the edit time to arrive before the renewal returns, so the page just read
    // is already outdated when it is handed over.
    await wait(clock, 500)
    return below
  })
  client.look('here')
  await clock.advance(10_000)
  expect(client.messages(chat).find(({ _id }) => _id === edited)?.text).toBe('edited')
})

it.each([
  ['is opened again', () => close(), () => client.open(chat)],
  ['is looked at again', () => client.look('away'), () => client.look('here')],
])('shows the newest of very many missed messages first, when it %s', async (_how, leave, back) => {
  leave()
  await clock.settle()
  sendMany(400)
  // Slows every reading, not only the first, so that after 500 ms no more than one round can have
  // come back.
  lab.driver.fault({ path: /messages$/, delay: 500, times: 99 })
  back()
  await clock.advance(500)
  const numbers = (from: number) =>
    Array.from({ length: 400 - from }, (_, index) => `number ${from + index}`)
  // Just the newest 50 of the 400, without the messages from before the absence: what was held
  // would otherwise stand next to a gap.
  expect(client.texts(chat)).toEqual(numbers(350))
  void client.reads.loadOlder(chat)
  await clock.advance(5000)
  expect(client.texts(chat)).toEqual(numbers(300))
  // The mark goes to the newest although 300 of the messages are not loaded. In the catch-up after
  // a lost connection it stops at the gap instead.
  expect(await seenByMaryam()).toBe(highest())
})

it('leaves the list of who reads further up as it is, and brings the missed messages in turn', async () => {
  const before = client.texts(chat)
  // Stands for somebody reading further up, whose list must not be swapped for the newest page.
  client.readBack(true)
  client.look('away')
  await clock.settle()
  const missed = sendMany(400)
  client.look('here')
  await clock.settle()
  // The old messages come first and all 400 follow in order, with nothing dropped in between.
  expect(client.texts(chat)).toEqual([...before, ...missed.map((_, index) => `number ${index}`)])
  expect(await seenByMaryam()).toBe(highest())
})

it.each([
  ['an edit', (id: string) => amir.edit(id, 'edited'), 'edited'],
  ['a deletion', (id: string) => amir.remove(id), ''],
])('an older page that was on its way does not undo %s', async (_what, act, text) => {
  close()
  await clock.settle()
  // With 50 to a page the chat opens on 170 to 219 and the older page holds 120 to 169, so 150 is
  // in the page on its way.
  const id = sendMany(220)[150] ?? ''
  client.open(chat)
  await clock.settle()
  lab.driver.fault({ path: /messages$/, delay: 2000 })
  const loading = client.reads.loadOlder(chat)
  await clock.advance(1000)
  // The change is told while its message is not in the list yet; the page that arrives a second
  // later still holds the old state, and the change has to win.
  act(id)
  await clock.advance(1000)
  await loading
  expect(client.messages(chat).find(({ _id }) => _id === id)?.text).toBe(text)
})

describe('a file', () => {
  // Returns the id of the outgoing message, which is also what the client records beside the file
  // once it is attached.
  function sendFile(): string {
    const file = { attachmentId: 'f', kind: 'file', mime: 'text/plain', size: 1, name: 'a.txt' }
    const attachments = [toMessageAttachment(file)]
    return client.outbox.enqueueOutgoingMessage({ conversationId: chat, attachments })
  }

  it.each([
    ['its answer and its echo', {}, () => {}, 0],
    ['its echo', { lose: 'answer' as const }, () => {}, 0],
    ['a reading of the closed chat', { lose: 'answer' as const }, () => close(), 15_000],
  ])('is attached once, when %s shows its message stored', async (_how, fault, leave, afterMs) => {
    // Closes the chat before sending in the last case, so that neither answer nor echo can help
    // and a reading has to find the message.
    leave()
    lab.driver.fault({ event: 'chat:append', ...fault })
    const id = sendFile()
    await clock.advance(afterMs)
    // Already attached before the chat is opened again; in the last case that takes up to 15 s.
    expect(client.attached).toHaveLength(1)
    client.open(chat)
    await clock.advance(20_000)
    // Opening the chat shows the stored message once more, which must not attach the file a second
    // time.
    expect(client.attached).toEqual([`f ${id}`])
  })

  it.each([
    ['answer', 1],
    ['request', 0],
  ] as const)(
    'that was discarded is looked for when its %s went with the connection',
    async (lose, n) => {
      close()
      // If the answer is lost, the message is stored and its file has to be attached; if the
      // request is lost, nothing was stored and there is nothing to attach to.
      lab.driver.fault({ event: 'chat:append', lose })
      const id = sendFile()
      await clock.settle()
      lab.driver.restart(60_000)
      // Discarded while the services are away, so what became of the message can be learned only
      // after they return, well within the two minutes that follow.
      client.outbox.discardOutboxEntry(chat, id)
      await clock.advance(120_000)
      expect(client.attached).toHaveLength(n)
    },
  )
})
