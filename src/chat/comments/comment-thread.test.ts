import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type ChatClient, createChatClient } from '#realtime/messages/testing/chat-client.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM, SARA } from '../../../services/testing/people.ts'
import { type CommentThread, createCommentThread } from './comment-thread.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let thread: CommentThread
let conversationId: string
let messageId: string
let close: () => void
/** What stands in the field. */
let field: string

beforeEach(async () => {
  clock = createFakeClock()
  lab = createLab({ clock })
  conversationId = lab.driver.group('همراهان نیکا')
  messageId = lab.driver.as(SARA).send(conversationId, 'Shall we meet?')
  field = ''
  client = createChatClient(lab, clock)
  await client.connect(MARYAM)
  thread = createCommentThread(
    { conversationId, messageId },
    {
      api: client.api,
      onSocketState: client.socket.onStateChange,
      clock,
      random: () => 0.5,
      ownUserId: () => client.tab.state().userId,
      giveBack(text) {
        if (field) return false
        field = text
        return true
      },
    },
  )
  close = thread.open()
  await clock.settle()
})

afterEach(() => {
  close()
  expect(lab.complaints).toEqual([])
  lab.close()
})

/** What people see; what is not certain yet is marked. */
const shown = () => {
  const { comments, pending } = thread.useThread.getState()
  return [
    ...comments.map(({ text }) => text),
    ...pending.map(({ text, hasFailed }) => `${text} ${hasFailed ? '✗' : '…'}`),
  ]
}

it('shows a comment at once, and as sent when the service tells of it', async () => {
  thread.send('  Yes  ')
  expect(shown()).toEqual(['Yes …'])
  await clock.settle()
  lab.driver.as(SARA).comment(messageId, 'Good')
  await clock.settle()
  expect(shown()).toEqual(['Yes', 'Good'])

  thread.send('Yes')
  expect(shown()).toEqual(['Yes', 'Good', 'Yes …'])
  await clock.settle()
  expect(shown()).toEqual(['Yes', 'Good', 'Yes'])
})

it('loses nothing while the connection is away', async () => {
  lab.driver.cutSockets(MARYAM)
  await clock.settle()
  thread.send('Written offline')
  lab.driver.as(SARA).comment(messageId, 'Said meanwhile')
  expect(shown()).toEqual(['Written offline …'])
  await clock.advance(10_000)
  expect(shown().sort()).toEqual(['Said meanwhile', 'Written offline'])

  lab.driver.as(SARA).comment(messageId, 'Still heard')
  await clock.settle()
  expect(shown()).toHaveLength(3)
})

it('takes a comment for lost only when a later reading lacks it', async () => {
  lab.driver.fault({ event: 'chat:add-comment', lose: 'request', times: 2 })
  thread.send('Lost')
  await clock.advance(5000)
  lab.driver.cutSockets(MARYAM)
  await clock.advance(9000)
  expect([shown(), field]).toEqual([['Lost …'], ''])
  await clock.advance(15_000)
  expect([shown(), field]).toEqual([[], 'Lost'])

  thread.send('Lost as well')
  await clock.advance(30_000)
  expect([shown(), field], 'other words stand in the field').toEqual([['Lost as well ✗'], 'Lost'])
  const [lost] = thread.useThread.getState().pending
  thread.retry(lost?._id ?? '')
  await clock.settle()
  expect(shown()).toEqual(['Lost as well'])
})

it('finds out what became of a comment after it was closed, and listens no longer', async () => {
  const reads = vi.spyOn(client.api, 'getComments')
  lab.driver.fault({ event: 'chat:add-comment', lose: 'request' })
  thread.send('Lost')
  thread.send('Heard')
  close()
  expect(shown()).toEqual(['Lost …', 'Heard …'])
  await clock.advance(16_000)
  expect([shown(), field]).toEqual([['Heard'], 'Lost'])
  reads.mockClear()
  lab.driver.cutSockets(MARYAM)
  await clock.advance(60_000)
  expect(reads).not.toHaveBeenCalled()
})

it('gives the words back when the chat is closed before they arrive', async () => {
  lab.driver.fault({ event: 'chat:add-comment', lose: 'request' })
  thread.send('Lost')
  await clock.settle()
  lab.driver.as(MARYAM).act('chat:deactivate-conversation', { conversationId })
  close()
  await clock.advance(120_000)
  expect([shown(), field]).toEqual([[], 'Lost'])
})

it('finds out after an ended session what became of a comment, and sends none by itself', async () => {
  lab.driver.fault({ event: 'chat:add-comment', lose: 'request' })
  thread.send('Lost')
  thread.send('Heard')
  client.socket.disconnect()
  thread.rest()
  close()
  await clock.advance(60_000)
  expect(field).toBe('')
  await client.connect(MARYAM)
  close = thread.open()
  await clock.advance(1000)
  expect([shown(), field]).toEqual([['Heard'], 'Lost'])
})

it('gives nothing back to the next person', async () => {
  lab.driver.fault({ event: 'chat:add-comment', lose: 'request' })
  thread.send('Lost')
  close()
  thread.forget()
  await clock.advance(60_000)
  expect([shown(), field]).toEqual([[], ''])
})

it('leaves a text with its writer when it cannot be handed over', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(client.api, 'addComment').mockImplementation(() => {
    throw new Error('broken')
  })
  expect(thread.send('Hello')).toBe(false)
  expect(thread.send('   ')).toBe(false)
  expect(shown()).toEqual([])
  vi.restoreAllMocks()
})
