/*
 * Runs the message actions against a lab service on a fake clock, so that answers can be refused,
 * delayed or lost and long waits pass at once. Each test starts with one connected person whose
 * message 'Hello' has been sent and read. Faults are set before the action they are to hit; then
 * the clock is moved on and the shown message, the errors told and the hold on the page are
 * compared with what the service did.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { createBlockUser } from '../operations/block-user.ts'
import { updateMessagePages } from './message-cache.ts'
import { changeMessage } from './message-pages.ts'
import { type ChatClient, createChatClient } from './testing/chat-client.ts'

const EDIT_REFUSED = 'This message can no longer be edited.'
const NOT_DELETED = "Couldn't delete the message"

let clock: FakeClock
let lab: Lab
let client: ChatClient
let chat: string
let messageId: string

beforeEach(async () => {
  setLanguage('en', { store: false })
  clock = createFakeClock()
  lab = createLab({ clock })
  chat = lab.driver.direct(MARYAM, AMIR)
  client = createChatClient(lab, clock)
  await client.connect(MARYAM)
  // Sent before the reading, so that the reading includes it and the actions find a message to
  // change.
  messageId = lab.driver.as(MARYAM).send(chat, 'Hello')
  await client.read(chat)
})

afterEach(() => {
  // Whatever a test checks itself, it also fails if the lab has a complaint at its end.
  expect(lab.complaints).toEqual([])
  lab.close()
})

/**
 * Undefined once the message has left the list, as after a deletion for oneself.
 */
const shown = () => client.messages(chat).find(({ _id }) => _id === messageId)
const ofMessage = () => ({ conversationId: chat, messageId })

/** What went wrong, or null. */
const outcomeOf = (work: Promise<unknown>) =>
  work.then(
    () => null,
    (error: Error) => error.message,
  )

describe('an edit', () => {
  const edit = () => outcomeOf(client.actions.editMessage({ ...ofMessage(), newText: 'Hi' }))

  it('shows at once, and stays when the service makes it', async () => {
    const editing = edit()
    // Checked before anything is awaited: editMessage changes the cache before it waits for the
    // service.
    expect(shown()).toMatchObject({ text: 'Hi', editedAt: expect.any(String) })
    expect(await editing).toBeNull()
    expect(shown()?.text).toBe('Hi')
  })

  it('is taken back when it is refused; what others did meanwhile stays', async () => {
    const refusal = { ok: false, code: 'NOT_EDITABLE' }
    lab.driver.fault({ event: 'chat:edit', answer: refusal, delay: 3000 })
    // The reading that follows a refusal loses its request, so the old text below was put back by
    // the undo and not by the service's copy.
    lab.driver.fault({ path: '/messages', lose: 'request' })
    const editing = edit()
    // The undo restores only the fields the edit set, text and editedAt, and only while both still
    // hold the edit's values. The count of 7 is neither, so it must survive.
    updateMessagePages(client.cache, chat, (pages) =>
      changeMessage(pages, messageId, (message) => ({ ...message, commentCount: 7 })),
    )
    await clock.advance(3000)
    expect(await editing).toBe('EDIT_REJECTED')
    expect(shown()).toMatchObject({ text: 'Hello', editedAt: null, commentCount: 7 })
    expect(client.errors).toEqual([EDIT_REFUSED])
  })

  // A lost request leaves 'Hello' at the service, so the reading after the time-out finds another
  // text and the edit is undone. With a lost answer the reading finds 'Hi', and the edit counts as
  // made.
  it.each([
    ['request', 'Hello', 'EDIT_REJECTED', ['Failed to edit message']],
    ['answer', 'Hi', null, []],
  ] as const)(
    'whose %s was lost ends as the service has it',
    async (lose, text, outcome, errors) => {
      lab.driver.fault({ event: 'chat:edit', lose })
      const editing = edit()
      await clock.advance(15_000)
      expect([await editing, shown()?.text, client.errors]).toEqual([outcome, text, errors])
    },
  )

  it('is not called failed while nobody can tell', async () => {
    lab.driver.fault({ event: 'chat:edit', lose: 'answer' })
    const editing = edit()
    await clock.settle()
    lab.driver.restart(60_000)
    // Half of the 60 seconds the service is away: the reading that should settle the edit fails as
    // well, so the person hears of a time-out and not of a failed edit.
    await clock.advance(30_000)
    await editing
    expect(client.errors).toEqual([expect.stringContaining('took too long')])
  })

  it('needs no answer once the service has sent the new text to everybody', async () => {
    await client.api.subscribe(chat)
    lab.driver.fault({ event: 'chat:edit', lose: 'answer' })
    // One second is far less than the wait for an answer, so the edit can win this race only
    // through the new copy that sendEdit listens for.
    const outcome = Promise.race([edit(), clock.advance(1000).then(() => 'still waiting')])
    expect(await outcome).toBeNull()
  })
})

describe('a deletion', () => {
  it.each(['everyone', 'me'] as const)(
    'for %s shows at once, and says nothing when it is done',
    async (scope) => {
      await client.actions.deleteMessage({ ...ofMessage(), scope })
      // For everyone a tombstone with an empty text stays in the list; for oneself the message is
      // removed from it.
      const gone = scope === 'me' ? undefined : expect.objectContaining({ text: '' })
      expect(shown()).toEqual(gone)
      await clock.advance(60_000)
      await client.read(chat)
      expect(shown()).toEqual(gone)
      expect(client.errors).toEqual([])
    },
  )

  it.each(['everyone', 'me'] as const)(
    'for %s that was lost brings the message back',
    async (scope) => {
      lab.driver.fault({ event: 'chat:delete', lose: 'request' })
      await client.actions.deleteMessage({ ...ofMessage(), scope })
      await clock.advance(14_000)
      // Still unconfirmed after 14 seconds, the deletion must go on showing. This holds for the
      // tombstone's empty text as well as for a message that is gone.
      expect(shown()?.text).not.toBe('Hello')
      await clock.advance(1000)
      // 165 seconds have passed by now, fewer than the 300 for which a deletion is remembered. So
      // the mark must have been lifted for the message to count as present again.
      await clock.advance(150_000)
      await client.read(chat)
      expect(shown()?.text).toBe('Hello')
      expect(client.errors).toEqual([NOT_DELETED])
    },
  )

  it('lets the page go when its conversation cannot be read any more', async () => {
    lab.driver.fault({ event: 'chat:delete', lose: 'request' })
    // Answered so often that no later reading succeeds. The final status has to end the loop in
    // confirmDeletion, which would otherwise listen and read again and keep the page held.
    lab.driver.fault({ path: '/messages', answer: { status: 404 }, times: 99 })
    await client.actions.deleteMessage(ofMessage())
    await clock.advance(60_000)
    expect(client.holdsPage()).toBe(false)
  })

  it('without a connection waits for the next one', async () => {
    lab.driver.restart(60_000)
    await clock.settle()
    await client.actions.deleteMessage(ofMessage())
    await clock.advance(50_000)
    // The service is still away after 50 of its 60 seconds. The deletion is unconfirmed, and a
    // reload now would lose it.
    expect(client.holdsPage()).toBe(true)
    await clock.advance(150_000)
    expect(client.holdsPage()).toBe(false)
    expect(client.errors).toEqual([])
    expect(shown()?.text).toBe('')
    // The local tombstone already has an empty text, so the list is read again to see that the
    // message stays deleted.
    await client.read(chat)
    expect(shown()?.deletedAt).toBeTruthy()
  })
})

describe('after a sign-out, the next person hears nothing of', () => {
  const remove = () => client.actions.deleteMessage(ofMessage())
  const edit = () => client.actions.editMessage({ ...ofMessage(), newText: 'Hi' })

  it.each([
    ['an edit', 'chat:edit', edit, 1000],
    ['a deletion', 'chat:delete', remove, 1000],
    ['a deletion that is being looked into', 'chat:delete', remove, 15_000],
  ])('%s', async (_what, event, act, waited) => {
    lab.driver.fault({ event, lose: 'request' })
    lab.driver.fault({ path: '/messages', delay: 5000 })
    void act()
    // After 1 second the action still waits for its outcome. After 15 the deletion has moved on to
    // its reading, which the delay of 5 seconds keeps under way during the sign-out.
    await clock.advance(waited)
    client.socket.disconnect()
    client.outcomes.forget()
    // Lets go of each held page at once. A confirmation that ends later finds its entry gone from
    // the holds and does nothing more.
    client.actions.forget()
    expect(client.holdsPage()).toBe(false)
    client.cache.clear()
    await client.connect(AMIR)
    const reading = client.read(chat)
    // An edit that ends within this minute finds another user id, and returns before its undo and
    // its error.
    await clock.advance(60_000)
    await reading
    expect(client.errors).toEqual([])
  })
})

describe('a reaction', () => {
  // With 'direct' the action would change nothing itself and leave it to the service's event;
  // 'group' makes it show the reaction at once.
  const react = (reaction: number) =>
    outcomeOf(client.actions.toggleReaction({ ...ofMessage(), reaction, chatType: 'group' }))
  const codes = () => shown()?.reactions.map(({ reaction }) => reaction)

  it('replaces the person’s earlier one, and goes when it is chosen again', async () => {
    await react(3)
    await react(5)
    expect(codes()).toEqual([5])
    await react(5)
    expect(codes()).toEqual([])
  })

  it('is taken back when it is refused', async () => {
    lab.driver.fault({ event: 'chat:toggle-reaction', answer: { ok: false } })
    const reacting = react(3)
    expect(codes()).toEqual([3])
    // The refusal carries no message, so the error gets its fallback text.
    expect(await reacting).toBe('reaction refused')
    expect(codes()).toEqual([])
  })

  it('without an answer ends as the service has it', async () => {
    lab.driver.fault({ event: 'chat:toggle-reaction', lose: 'request' })
    const reacting = react(3)
    await clock.advance(15_000)
    // No answer is not an error here: the action starts a reading in the background and resolves,
    // and the service's copy without the reaction replaces the one shown.
    expect(await reacting).toBeNull()
    expect(codes()).toEqual([])
  })
})

describe('blocking', () => {
  const block = () => {
    const { api, outcomes, settings } = client
    return outcomeOf(createBlockUser(api, outcomes, settings)(lab.driver.person(AMIR).uid))
  }

  it('is done when the service says so, and fails at once without a connection', async () => {
    expect(await block()).toBeNull()
    lab.driver.restart(1000)
    await clock.settle()
    // The clock is not moved on here, so the call has to fail by itself and not through a
    // time-out.
    expect(await block()).toContain("You're not connected")
  })

  it('is not reported as done when it was lost', async () => {
    lab.driver.fault({ event: 'chat:block-user', lose: 'request' })
    const blocking = block()
    // Nobody can tell whether a lost block was made, so it must reject as timed out and not
    // resolve.
    await clock.advance(15_000)
    expect(await blocking).toContain('That took too long')
  })
})
