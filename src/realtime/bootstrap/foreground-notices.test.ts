import { beforeEach, expect, it } from 'vitest'
import { createForegroundNotices, type Notice } from './foreground-notices.ts'

const delivered: string[] = []
const unread: string[] = []
const previews: string[] = []
const shown: Notice[] = []
let open = ''
let muted = ''
let familyMembers = true

const create = () =>
  createForegroundNotices({
    selfId: () => 'me',
    texts: () => ({ newMessage: 'New message', newMessageInConversation: 'In conversation' }),
    familyMembersEnabled: () => familyMembers,
    isConversationOpen: (id) => id === open,
    markDelivered: (id) => delivered.push(id),
    incrementUnread: (id) => unread.push(id),
    showPreview: (id, text) => previews.push(`${id}: ${text}`),
    mayNotify: async (id) => id !== muted,
    show: (notice) => shown.push(notice),
    log: () => {},
  })

const settled = () => new Promise(setImmediate)

beforeEach(() => {
  for (const list of [delivered, unread, previews, shown]) list.length = 0
  open = ''
  muted = ''
  familyMembers = true
})

it.each([
  [
    { senderId: 'a', senderName: 'Sara', messageText: 'Hi', conversationType: 'room' },
    { title: 'Sara', description: 'Hi', path: '/room/c' },
  ],
  [{ senderId: 'a' }, { title: 'a', description: 'In conversation', path: '/chat/c' }],
  [{}, { title: 'New message', description: 'In conversation', path: '/chat/c' }],
])('tells of %j in words for everybody', async (message, notice) => {
  create().hear({ conversationId: 'c', ...message })
  await settled()
  expect(shown).toEqual([notice])
})

it('counts, tells and delivers according to where the person is', async () => {
  const notices = create()
  const hear = async (messageId: string, conversationId: string, senderId = 'a') => {
    notices.hear({ messageId, conversationId, senderId })
    await settled()
    return [delivered, unread, shown].map((list) => list.splice(0).length)
  }
  open = 'open'
  muted = 'muted'
  expect(await hear('1', 'open')).toEqual([1, 0, 0])
  expect(await hear('2', 'muted')).toEqual([1, 1, 0])
  expect(await hear('3', 'other')).toEqual([1, 1, 1])
  expect(await hear('3', 'other')).toEqual([0, 0, 0])
  expect(await hear('4', 'other', 'me')).toEqual([0, 0, 0])
  familyMembers = false
  expect(await hear('fam-inv-1', 'other')).toEqual([1, 1, 0])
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
    notices.hear({ messageId, conversationId, senderId: 'a', messageText: messageId })
  }
  expect(previews).toEqual(['other: 2'])
})

it('tells nobody what was for somebody who has signed out', async () => {
  const notices = create()
  notices.hear({ messageId: '1', conversationId: 'c', senderId: 'a' })
  notices.forget()
  await settled()
  expect(shown).toEqual([])
})
