/*
 * Plays an open conversation through from MARYAM's side while AMIR writes, edits and deletes, with
 * faults put into the connection and the answers. Before each test her client connects and opens
 * their direct chat. The tests then move the fake clock and compare the cached messages, the
 * sounds rung and the position that the service holds as seen. Afterwards the lab must have no
 * complaints.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { createChatClient } from '../messages/testing/chat-client.ts'
import { createLiveClient, type LiveClient } from '../testing/live-client.ts'

let clock: FakeClock
let lab: Lab
let client: LiveClient
let chat: string
let amir: ReturnType<Lab['driver']['as']>

const lastTexts = (count: number) => client.texts(chat).slice(-count)
/**
 * Asks the service as AMIR, through a client of its own, so the answer is what others are told and
 * not what MARYAM's client believes.
 */
const seenByMaryam = async () => {
  const other = createChatClient(lab, clock)
  other.signIn(AMIR)
  return (await other.settings.getReceipts(chat))[0]?.lastSeenSeq
}
/**
 * A message without a sequence counts as 0, so it cannot raise the result.
 */
const highest = () => Math.max(...client.messages(chat).map(({ serverSeq = 0 }) => serverSeq))

beforeEach(async () => {
  clock = createFakeClock()
  lab = createLab({ clock, seed: 1 })
  client = createLiveClient(lab, clock)
  chat = lab.driver.direct(MARYAM, AMIR)
  amir = lab.driver.as(AMIR)
  await client.connect(MARYAM)
  client.open(chat)
  await clock.settle()
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

it('shows, tells and marks what arrives while somebody looks', async () => {
  amir.send(chat, 'one')
  await clock.settle()
  expect(lastTexts(1)).toEqual(['one'])
  expect(client.rung).toHaveLength(1)
  expect(await seenByMaryam()).toBe(highest())

  // Muting silences only the sound: 'two' still appears, and the count of sounds stays at 1.
  client.levels.setConversationNotifyLevel(chat, 'muted')
  amir.send(chat, 'two')
  await clock.settle()
  expect([lastTexts(1), client.rung.length]).toEqual([['two'], 1])
})

it('leaves no gap after a lost connection, though a page of the catch-up fails', async () => {
  const before = highest()
  lab.driver.restart(2000)
  await clock.settle()
  // Too many for one page of the catch-up, so that a later page can fail after the first has come.
  const missed = Array.from({ length: 250 }, (_, index) => `missed ${index}`)
  for (const text of missed) amir.send(chat, text)

  lab.driver.fault({ path: /messages$/, twice: true, times: 2 })
  lab.driver.fault({ path: /messages$/, answer: { status: 500 } })
  // Moves on in small steps, so that 'live' is sent just after the connection is back and before
  // the catch-up is through.
  while (!client.socket.isConnected()) await clock.advance(100)
  amir.send(chat, 'live')
  await clock.settle()
  // The first hundred have come and the next page has failed, so 'live' stands behind a gap. Seen
  // stops at the hundredth, although a message with a higher sequence is in the list.
  expect(lastTexts(101)).toEqual([...missed.slice(0, 100), 'live'])
  expect(await seenByMaryam()).toBe(before + 100)

  // Trying again closes the gap: 250 missed messages and the live one make 251, all seen.
  await clock.advance(5000)
  expect(lastTexts(251)).toEqual([...missed, 'live'])
  expect(await seenByMaryam()).toBe(before + 251)
})

it('marks nothing seen behind the back of a hidden page', async () => {
  const before = highest()
  client.look('away')
  amir.send(chat, 'hello?')
  await clock.advance(60_000)
  // AMIR must not be told that his message was read while nobody looked, even after a minute.
  expect([client.rung.length, await seenByMaryam()]).toEqual([0, before])

  client.look('here')
  await clock.settle()
  expect(lastTexts(1)).toEqual(['hello?'])
  expect(await seenByMaryam()).toBe(before + 1)
})

it('brings edits, deletions and reactions that a lost connection has kept back', async () => {
  // All three are in the list before the connection is cut. What happens to them later brings no
  // new message, so a catch-up that asks only for newer ones would miss it.
  const [edited, deleted, liked] = ['edit me', 'delete me', 'like me'].map((text) =>
    amir.send(chat, text),
  ) as [string, string, string]
  await clock.settle()
  lab.driver.cutSockets(MARYAM)
  await clock.settle()
  amir.edit(edited, 'edited')
  amir.remove(deleted)
  amir.react(liked, 2)
  await clock.advance(5000)
  // A message deleted for everybody keeps its place with an empty text, so there are still three.
  expect(lastTexts(3)).toEqual(['edited', '', 'like me'])
  expect(client.messages(chat).at(-1)?.reactions).toHaveLength(1)
})

it('does not take a live message for the whole conversation when the first reading fails', async () => {
  lab.driver.fault({ path: /messages$/, answer: { status: 500 } })
  const group = lab.driver.group('همراهان نیکا')
  client.open(group)
  await clock.settle()
  expect(client.messages(group)).toEqual([])
  // If this message stood alone in the empty list, the group would seem to have no history; the
  // earlier ones must come with it.
  amir.send(group, 'new')
  await clock.settle()
  expect(client.messages(group).length).toBeGreaterThan(5)
  expect(client.texts(group).at(-1)).toBe('new')
})

it('keeps a message on its way until the list holds it', async () => {
  const entries = () => client.outboxStore.getState().byConversation.get(chat) ?? []
  client.outbox.enqueueOutgoingMessage({ conversationId: chat, text: 'mine' })
  // The entry is there at once, before anything is sent. Later it must be gone and the message
  // listed, so that it shows neither twice nor not at all; one's own message rings nothing.
  expect(entries()).toHaveLength(1)
  await clock.settle()
  expect([entries().length, lastTexts(1), client.rung.length]).toEqual([0, ['mine'], 0])
})

it('takes a message away from the one who deleted it, and leaves a trace for everybody', async () => {
  const [first, second] = [amir.send(chat, 'first'), amir.send(chat, 'second')]
  await clock.settle()
  lab.driver.as(MARYAM).act('chat:delete', { conversationId: chat, messageId: first, scope: 'me' })
  amir.remove(second)
  await clock.settle()
  // Reads the conversation once more, since a fresh answer must not bring the removed message back
  // either.
  await client.read(chat)
  expect(client.messages(chat).some(({ _id }) => _id === first)).toBe(false)
  expect(client.messages(chat).at(-1)).toMatchObject({ _id: second, text: '' })
  expect(client.messages(chat).at(-1)?.deletedAt).toBeTruthy()
})

it('takes back a reaction that got lost, though looking it up fails at first', async () => {
  const messageId = amir.send(chat, 'like me')
  await clock.settle()
  // The request never arrives, yet the reaction shows at once. The failed reading set up below
  // delays finding out that the service does not have it.
  lab.driver.fault({ event: 'chat:toggle-reaction', lose: 'request' })
  const liked = { conversationId: chat, messageId, reaction: 2, chatType: 'group' as const }
  const done = client.actions.toggleReaction(liked)
  const reactions = () => client.messages(chat).at(-1)?.reactions.length
  expect(reactions()).toBe(1)
  lab.driver.fault({ path: /messages$/, answer: { status: 500 } })
  // The clock has to move before `done` is awaited, because the waiting in between runs on the
  // fake clock.
  await clock.advance(15_000)
  await done
  await clock.advance(5000)
  expect(reactions()).toBe(0)
})

it.each([1000, 3000])(
  'misses nothing while its subscription is %i ms on its way',
  async (delay) => {
    const group = lab.driver.group('همراهان نیکا')
    // Only the subscription is held back; other events leave at once. It returns true as though it
    // had been sent, so the client notices nothing.
    const { emit } = client.socket
    client.socket.emit = (event, ...args) => {
      if (event !== 'chat:subscribe') return emit(event, ...args)
      clock.setTimeout(() => emit(event, ...args), delay)
      return true
    }
    // The list comes at once; what is read next is true when it is asked for, and comes late.
    lab.driver.fault({ path: /messages$/, twice: true })
    lab.driver.fault({ path: /messages$/, delay: 2000 })
    client.open(group)
    // One millisecond before the subscription leaves, so no event can bring this message. A delay
    // of 1000 stays within the client's patience of 2000 ms; with 3000 the catch-up starts first
    // and has to be repeated after the late answer.
    await clock.advance(delay - 1)
    amir.send(group, 'in between')
    await clock.advance(5000)
    expect(client.texts(group).at(-1)).toBe('in between')
  },
)
