import { expect, test } from 'vitest'
import { isToldHere } from './told-here.ts'

const CALL = { type: 'call.invite', conversationId: 'c' }
const MESSAGE = { type: 'chat.message', conversationId: 'c' }
const OLD_MESSAGE = { conversationId: 'c' }
const WARNING = { type: 'security.signin_new_device' }
const REMINDER = { type: 'medication.reminder_due' }

const ANYWHERE = {
  isInSight: true,
  hearsNow: true,
  canRing: false,
  hasChatList: false,
  open: '',
}
const AT_CHATS = { ...ANYWHERE, canRing: true, hasChatList: true }

test.each([
  ['the list of chats', AT_CHATS, [CALL, MESSAGE, OLD_MESSAGE, WARNING]],
  ['it, under the lock', { ...AT_CHATS, isInSight: false }, [CALL]],
  ['it, without a connection', { ...AT_CHATS, hearsNow: false }, [WARNING]],
  [
    'it, before the part that rings is fetched',
    { ...AT_CHATS, canRing: false },
    [MESSAGE, OLD_MESSAGE, WARNING],
  ],
  ['a home without chats', ANYWHERE, [WARNING]],
  ['another home, in the middle of a call', { ...ANYWHERE, canRing: true }, [CALL, WARNING]],
  ['the conversation itself', { ...ANYWHERE, open: 'c' }, [MESSAGE, OLD_MESSAGE, WARNING]],
  ['another conversation', { ...ANYWHERE, open: 'd' }, [WARNING]],
])('a page that shows %s tells only of what is seen there', (_what, now, told) => {
  const page = {
    isInSight: () => now.isInSight,
    hearsNow: () => now.hearsNow,
    canRing: () => now.canRing,
    hasChatList: () => now.hasChatList,
    isConversationOpen: (id: string) => id === now.open,
  }
  const all = [CALL, MESSAGE, OLD_MESSAGE, WARNING, REMINDER]
  expect(all.filter((push) => isToldHere(push, page))).toEqual(told)
})
