/*
 * Drives createForegroundNotices through a fake page whose callbacks read shared switches and
 * write into shared lists: a test sets the switches, lets messages be heard and compares the
 * lists. Notices appear only after promises have settled and, within a burst, after a pause on the
 * clock, so the tests that look at them move the clock first. That one clock serves all the tests
 * and is not reset between them.
 */
import { beforeEach, expect, it } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createForegroundNotices, type Notice } from './foreground-notices.ts'

const clock = createFakeClock()
const delivered: string[] = []
const unread: string[] = []
const previews: string[] = []
const shown: Notice[] = []
let open = ''
let ringing = ''
let muted = ''
let familyMembers = true

const create = () =>
  createForegroundNotices({
    clock,
    selfId: () => 'me',
    language: () => 'fa',
    texts: () => ({ newMessage: 'New message', newMessageInConversation: 'In conversation' }),
    familyMembersEnabled: () => familyMembers,
    isConversationOpen: (id) => id === open,
    isCallHere: (id) => id === ringing,
    markDelivered: (id) => delivered.push(id),
    incrementUnread: (id) => unread.push(id),
    showPreview: (id, text) => previews.push(`${id}: ${text}`),
    mayNotify: async (id) => id !== muted,
    hasPageFor: async ({ conversationId }) => conversationId !== 'elsewhere',
    show: (notice) => shown.push(notice),
    log: () => {},
  })

/**
 * Twice the 500 ms pause between rounds: what waits is shown, and after a single notice an empty
 * round ends the pause, so that the next message shows at once.
 */
const settled = () => clock.advance(1000)

beforeEach(() => {
  for (const list of [delivered, unread, previews, shown]) list.length = 0
  open = ''
  ringing = ''
  muted = ''
  familyMembers = true
})

it.each([
  [
    { senderId: 'a', senderName: 'Sara', messageText: 'Hi', conversationType: 'room' },
    { title: 'Sara', description: 'Hi', path: '/room/c' },
  ],
  [
    { senderId: 'fbot_quorel', senderName: 'Quorel', conversationType: 'direct' },
    { title: 'Quorel', path: '/practitioner/chat?apc=practitioner' },
  ],
  [{ senderId: 'a' }, { title: 'a', description: 'In conversation', path: '/chat/c' }],
  [{}, { title: 'New message', description: 'In conversation', path: '/chat/c' }],
])('tells of %j in words for everybody', async (message, notice) => {
  create().hear({ conversationId: 'c', ...message })
  await settled()
  expect(shown).toMatchObject([notice])
})

it('offers no way to what cannot be read here', async () => {
  create().hear({ conversationId: 'elsewhere', senderId: 'a' })
  await settled()
  expect(shown).toMatchObject([{ title: 'a', path: null }])
})

it('counts, tells and delivers according to where the person is', async () => {
  const notices = create()
  const hear = async (messageId: string, conversationId: string, senderId = 'a') => {
    notices.hear({ messageId, conversationId, senderId })
    await settled()
    // Taking everything out of the lists leaves the counts for this one message: [1, 1, 0] means
    // delivered and unread, but without a notice.
    return [delivered, unread, shown].map((list) => list.splice(0).length)
  }
  open = 'open'
  muted = 'muted'
  expect(await hear('1', 'open')).toEqual([1, 0, 0])
  expect(await hear('2', 'muted')).toEqual([1, 1, 0])
  expect(await hear('3', 'other')).toEqual([1, 1, 1])
  // A repeated message id stops before anything is marked, and so does the person's own message
  // after it.
  expect(await hear('3', 'other')).toEqual([0, 0, 0])
  expect(await hear('4', 'other', 'me')).toEqual([0, 0, 0])
  familyMembers = false
  // With family members off, a message with this id still counts as delivered and unread; only its
  // notice is held back.
  expect(await hear('fam-inv-1', 'other')).toEqual([1, 1, 0])
})

it.each([
  [1, ['199']],
  [50, ['197', '198', '199']],
])('shows only the last of a burst in %i conversations', async (conversations, last) => {
  const notices = create()
  for (let count = 0; count < 200; count++) {
    // One message every 5 ms makes a burst of a second. With 50 conversations the last three
    // messages belong to c47, c48 and c49 and take the three places; with one conversation they
    // all share a single place.
    const conversationId = `c${count % conversations}`
    notices.hear({ messageId: `m${count}`, conversationId, messageText: String(count) })
    await clock.advance(5)
  }
  await settled()
  // A later notice replaces an earlier one with the same id, so the map holds what still stands at
  // the end.
  const standing = new Map(shown.map(({ id, description }) => [id, description]))
  expect([...standing.values()].sort()).toEqual(last)
  expect(shown.length).toBeLessThan(10)
  expect(unread).toHaveLength(200)
})

it('leaves a call to the screen on which it rings, and tells of it where none does', async () => {
  const notices = create()
  ringing = 'ringing'
  for (const conversationId of ['ringing', 'elsewhere']) {
    notices.hear({ conversationId, senderName: 'Sara', messageText: 'Video call' })
    await settled()
  }
  notices.hear({ conversationId: 'ringing', senderName: 'Sara', messageText: 'Pick it up' })
  await settled()
  // The call that rings here gets no notice, the one elsewhere does, in the page's language; an
  // ordinary message in the ringing conversation is told of as usual.
  expect(shown.map(({ description }) => description)).toEqual(['تماس تصویری', 'Pick it up'])
})

it('lets the list show the last message of a chat that is closed', () => {
  const notices = create()
  open = 'open'
  familyMembers = false
  for (const [messageId, conversationId] of [
    ['1', 'open'],
    ['2', 'other'],
    ['fam-inv-1', 'other'],
  ] as const) {
    // The preview is passed on before anything asynchronous is asked, so this test need not move
    // the clock.
    notices.hear({ messageId, conversationId, senderId: 'a', messageText: messageId })
  }
  expect(previews).toEqual(['other: 2'])
})

it('tells nobody what was for somebody who has signed out', async () => {
  const notices = create()
  const hear = (text: string) => notices.hear({ conversationId: text, messageText: text })
  hear('shown')
  hear('waiting')
  // Lets the first two be asked about without using up the pause: one is shown, the other waits.
  // The third is still being asked about when forget comes, so both kinds of late notice are
  // covered.
  await clock.settle()
  hear('asked about')
  notices.forget()
  await settled()
  expect(shown.map(({ description }) => description)).toEqual(['shown'])
})
