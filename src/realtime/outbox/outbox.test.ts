import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { UploadStepError } from '#uploads/failures/upload-errors.ts'
import { AttachmentError } from '#uploads/sending/attachments-client.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { type ChatClient, createChatClient } from '../messages/testing/chat-client.ts'
import { createMentions } from './mentions.ts'
import { createOutbox, type Outbox, type OutboxParts } from './outbox.ts'
import { createOutboxStore, type OutboxStore } from './outbox-store.ts'

let clock: FakeClock
let lab: Lab
let client: ChatClient
let chat: string
let store: OutboxStore
let outbox: Outbox
let holds: number
/** What becomes of each upload; the next one waits for the first of these. */
let uploads: {
  name: string
  signal?: AbortSignal
  onProgress?(percent: number): void
  onSent?(): void
  settle(error?: Error): void
}[]
let attached: string[]
/** The statuses with which the next attempts to attach fail. */
let attachFailures: (number | null)[]
/** The ids of the messages that were handed to the socket. */
let sent: (string | undefined)[]

const uploadAttachment: OutboxParts['uploadAttachment'] = (
  file,
  { kind = 'file', signal, onProgress, onSent },
) =>
  new Promise((resolve, reject) => {
    const { name, size, type: mime } = file
    signal?.addEventListener('abort', () => reject(new Error('aborted')))
    uploads.push({
      name,
      signal,
      onProgress,
      onSent,
      settle: (error) =>
        error ? reject(error) : resolve({ attachmentId: `id-of-${name}`, kind, mime, size, name }),
    })
  })

beforeEach(async () => {
  clock = createFakeClock()
  lab = createLab({ clock })
  chat = lab.driver.direct(MARYAM, AMIR)
  client = createChatClient(lab, clock)
  store = createOutboxStore()
  holds = 0
  uploads = []
  attached = []
  attachFailures = []
  sent = []
  outbox = createOutbox({
    store,
    clock,
    api: {
      isConnected: client.api.isConnected,
      append(message) {
        sent.push(message.messageId)
        return client.api.append(message)
      },
    },
    onSocketState: client.socket.onStateChange,
    uploadAttachment,
    async attachUploadToMessage(id, messageId) {
      const status = attachFailures.shift()
      if (status !== undefined) throw new AttachmentError('attach', status)
      attached.push(`${id} ${messageId}`)
    },
    rest: client.rest,
    mentions: createMentions(),
    holdPage: () => {
      holds++
      return () => holds--
    },
  })
  await client.connect(MARYAM)
})

afterEach(() => lab.close())

const send = (text: string) => outbox.enqueueOutgoingMessage({ conversationId: chat, text })
const entry = (messageId: string) => store.getState().get(chat, messageId)
const goOffline = async (ms: number) => {
  lab.driver.restart(ms)
  await clock.settle()
}

/** What the other person finds, whatever this client believes. */
async function arrived(): Promise<string[]> {
  const other = createChatClient(lab, clock)
  other.signIn(AMIR)
  const { messages } = await other.rest.getMessages(chat, { limit: 100 })
  return messages.slice(seeded).map(({ body }) => body ?? '')
}
let seeded = 0
beforeEach(async () => {
  seeded = 0
  seeded = (await arrived()).length
})

it('holds the page until the service has the message', async () => {
  lab.driver.fault({ event: 'chat:append', delay: 3000 })
  const id = send('Hello')
  await clock.advance(2000)
  expect([entry(id)?.status, holds]).toEqual(['sending', 1])
  await clock.advance(1000)
  expect([entry(id)?.status, holds]).toEqual(['sending', 0])
  expect(await arrived()).toEqual(['Hello'])
})

it.each([
  ['FORBIDDEN', 1],
  ['CARE_GROUP_CLOSED', 0],
])('of what was refused, only what may still be sent holds the page: %s', async (code, held) => {
  lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected', code } })
  const id = send('Hello')
  await clock.advance(1000)
  expect([entry(id)?.status, holds]).toEqual(['failed', held])
})

describe('without a connection', () => {
  beforeEach(() => goOffline(60_000))

  it('messages read as not sent after a while, and go out by themselves, once, in their order', async () => {
    const first = send('one')
    await clock.advance(14_999)
    const second = send('two')
    expect(entry(first)?.status).toBe('sending')
    await clock.advance(1)
    expect(entry(first)).toMatchObject({ status: 'failed', failureKind: 'transport' })
    await outbox.retryOutboxEntry(chat, first)
    expect(entry(first)?.status).toBe('sending')

    await clock.advance(120_000)
    expect([entry(first)?.isAccepted, entry(second)?.isAccepted]).toEqual([true, true])
    expect(await arrived()).toEqual(['one', 'two'])
  })

  it('a “yes” that was not sent in time waits for another press, as it would answer the next question', async () => {
    const id = outbox.enqueueOutgoingMessage({ conversationId: chat, text: 'Yes', isForNow: true })
    await clock.advance(120_000)
    expect(client.socket.isConnected()).toBe(true)
    expect([entry(id)?.status, await arrived()]).toEqual(['failed', []])
    void outbox.retryOutboxEntry(chat, id)
    await clock.advance(1000)
    expect(await arrived()).toEqual(['Yes'])
  })

  it('a short gap is not worth a word', async () => {
    await goOffline(2000)
    const id = send('Hello')
    await clock.advance(60_000)
    expect(entry(id)).toMatchObject({ status: 'sending', isAccepted: true })
  })

  it.each([2000, 60_000])('a message discarded within %d ms never goes out', async (outage) => {
    await goOffline(outage)
    const id = send('Forget it')
    await clock.advance(outage / 2)
    outbox.discardOutboxEntry(chat, id)
    expect(holds).toBe(0)
    await clock.advance(120_000)
    expect(client.socket.isConnected()).toBe(true)
    expect(await arrived()).toEqual([])
  })

  it('nothing is given to one that only looks alive', async () => {
    await clock.advance(120_000)
    expect(client.socket.isConnected()).toBe(true)
    client.signal('offline')
    const id = send('Forget it')
    outbox.discardOutboxEntry(chat, id)
    send('Hello')
    await clock.advance(1000)
    expect(await arrived()).toEqual(['Hello'])
  })

  it('what was not sent in a session that ended waits for its writer to press', async () => {
    await goOffline(20_000)
    const id = send('Half a tablet')
    await clock.advance(16_000)
    outbox.rest()
    await clock.advance(60_000)
    expect(client.socket.isConnected()).toBe(true)
    expect(entry(id)).toMatchObject({ status: 'failed', failureKind: 'rejected' })
    expect(await arrived()).toEqual([])
    await outbox.retryOutboxEntry(chat, id)
    expect(await arrived()).toEqual(['Half a tablet'])
  })

  it('nothing of one person is sent by the next', async () => {
    send('Private')
    await clock.advance(20_000)
    client.socket.disconnect()
    outbox.clear()
    await clock.advance(60_000)
    await client.connect(AMIR)
    await clock.advance(30_000)
    expect(client.socket.isConnected()).toBe(true)
    expect(store.getState().byConversation.size).toBe(0)
    expect(await arrived()).toEqual([])
  })
})

describe('a message without an answer', () => {
  it.each([
    ['answer', 5000],
    ['request', 5000],
    ['request', 20_000],
  ] as const)(
    'whose %s was lost goes again after a break at %d ms, and arrives once',
    async (lose, breakAt) => {
      lab.driver.fault({ event: 'chat:append', lose })
      const id = send('Are you there?')
      await clock.advance(breakAt)
      await goOffline(1000)
      await clock.advance(30_000)
      expect(entry(id)).toMatchObject({ status: 'sending', isAccepted: true })
      expect(await arrived()).toEqual(['Are you there?'])
    },
  )

  it.each([1000, 14_000])(
    'is not overtaken by what was written during and after a break of %d ms',
    async (outage) => {
      lab.driver.fault({ event: 'chat:append', lose: 'request', times: 2 })
      send('one')
      send('two')
      await clock.settle()
      await goOffline(outage)
      send('three')
      while (!client.socket.isConnected()) await clock.advance(100)
      send('four')
      await clock.advance(1000)
      expect(await arrived()).toEqual(['one', 'two', 'three', 'four'])
      await clock.advance(60_000)
      expect(await arrived()).toHaveLength(4)
    },
  )

  it('reads as not sent while the connection stays, unless the service has it', async () => {
    lab.driver.fault({ event: 'chat:append', lose: 'answer' })
    lab.driver.fault({ event: 'chat:append', lose: 'request' })
    const [stored, lost] = [send('one'), send('two')]
    await clock.advance(60_000)
    expect(entry(stored)).toMatchObject({ status: 'sending', isAccepted: true })
    expect(entry(lost)).toMatchObject({ status: 'failed', failureKind: 'transport' })
    await outbox.retryOutboxEntry(chat, lost)
    expect(await arrived()).toEqual(['one', 'two'])
  })
})

it('can be sent again at once when it was refused after a break', async () => {
  lab.driver.fault({ event: 'chat:append', lose: 'request' })
  lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected', code: 'BUSY' } })
  const id = send('Hello')
  await clock.settle()
  await goOffline(1000)
  while (entry(id)?.status !== 'failed') await clock.advance(100)
  await outbox.retryOutboxEntry(chat, id)
  expect(await arrived()).toEqual(['Hello'])
})

it('keeps the reason of a refusal until there is another', async () => {
  lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected', code: 'BLOCKED' } })
  const id = send('Hello')
  await clock.settle()
  expect(entry(id)).toMatchObject({ failureKind: 'rejected', failureCode: 'BLOCKED' })
  lab.driver.fault({ event: 'chat:append', answer: null })
  await outbox.retryOutboxEntry(chat, id)
  expect(entry(id)).toMatchObject({ failureKind: 'transport', failureCode: 'BLOCKED' })
})

describe('files', () => {
  const file = (name: string) => ({ file: new File(['x'], name), kind: 'file' as const })
  const sendFiles = async () => {
    const files = [file('a'), file('b')]
    const id = outbox.enqueueOutgoingMessage({ conversationId: chat, files })
    await clock.settle()
    return id
  }
  const finish = async (...results: (Error | undefined)[]) => {
    const running = uploads.splice(0)
    for (const [index, upload] of running.entries()) upload.settle(results[index])
    await clock.settle()
  }

  it('wait for their writer when the service refuses them for good', async () => {
    const id = await sendFiles()
    uploads[1]?.settle(new UploadStepError('init', 413))
    await clock.settle()
    expect(entry(id)).toMatchObject({ failureKind: 'rejected', failureCode: 'tooLarge' })
    expect(entry(id)?.failedFile?.file.name).toBe('b')
    uploads = []
    await goOffline(1000)
    await clock.advance(60_000)
    expect(uploads).toEqual([])
  })

  it('are uploaded together, again after a failure, and sent once', async () => {
    lab.driver.fault({ event: 'chat:append', answer: { level: 'accepted' }, times: 9 })
    const id = await sendFiles()
    expect(entry(id)?.status).toBe('uploading')
    const [, other] = uploads
    await finish(new Error('storage is full'))
    expect(other?.signal?.aborted).toBe(true)
    expect(entry(id)).toMatchObject({ status: 'failed', failureKind: 'transport' })

    void outbox.retryOutboxEntry(chat, id)
    void outbox.runOutboxEntry(chat, id)
    await clock.settle()
    expect(uploads.map(({ name }) => name)).toEqual(['a', 'b'])
    await finish()
    expect(entry(id)).toMatchObject({ status: 'sending', isAccepted: true })
    expect(sent).toEqual([id])
    expect(attached).toEqual([`id-of-a ${id}`, `id-of-b ${id}`])
  })

  it.each([
    ['go on being attached while that fails in passing', [null, 503, 429], () => {}, 2],
    ['are not attached again after a refusal', [404, null], () => {}, 1],
    ['are not attached by the next person', [null, null], () => outbox.clear(), 0],
  ])('%s, and hold the page meanwhile', async (_what, failures, meanwhile, count) => {
    lab.driver.fault({ event: 'chat:append', answer: { level: 'accepted' } })
    attachFailures = [...failures]
    await sendFiles()
    await finish()
    expect(holds).toBeGreaterThan(0)
    meanwhile()
    await clock.advance(60_000)
    expect([attached.length, holds]).toEqual([count, 0])
  })

  it('can be read once their message is found stored after the session has ended', async () => {
    lab.driver.fault({ event: 'chat:append', lose: 'answer' })
    const id = await sendFiles()
    await finish()
    outbox.rest()
    await clock.advance(60_000)
    expect([attached, holds]).toEqual([[], 1])
    outbox.settleStored(chat, (messageId) => messageId === id)
    await clock.settle()
    expect([attached, holds]).toEqual([[`id-of-a ${id}`, `id-of-b ${id}`], 0])
  })

  it('that are written without a connection wait for the next one', async () => {
    await goOffline(60_000)
    const id = await sendFiles()
    expect([entry(id)?.status, uploads.length]).toEqual(['sending', 0])
    await clock.advance(15_000)
    expect(entry(id)?.status).toBe('failed')
    while (!client.socket.isConnected()) await clock.advance(1000)
    await finish()
    expect(sent).toEqual([id])
  })

  it('that broke off with the connection start again with the next one', async () => {
    const id = await sendFiles()
    await goOffline(5000)
    await finish(new Error('offline'))
    await clock.advance(20_000)
    await finish()
    expect(sent).toEqual([id])
  })

  it('may be slow, but are not sent after a minute in which none of them moves', async () => {
    const id = await sendFiles()
    for (let time = 0; time < 3; time++) {
      await clock.advance(59_000)
      uploads[0]?.onProgress?.(0)
    }
    await clock.advance(59_000)
    expect(entry(id)?.status).toBe('uploading')
    await clock.advance(1000)
    expect(entry(id)).toMatchObject({ status: 'failed', failureKind: 'transport' })
  })

  it('have two minutes to be confirmed once all of their bytes are out', async () => {
    const id = await sendFiles()
    for (const upload of uploads) upload.onSent?.()
    await clock.advance(119_000)
    expect(entry(id)?.status).toBe('uploading')
    await finish()
    expect(sent).toEqual([id])
  })

  it('that were uploaded are not uploaded again for a retry', async () => {
    lab.driver.fault({ event: 'chat:append', answer: { level: 'rejected' } })
    const id = await sendFiles()
    await finish()
    expect(entry(id)?.status).toBe('failed')
    void outbox.retryOutboxEntry(chat, id)
    await clock.settle()
    expect(uploads).toEqual([])
  })

  it('send nothing when the message is gone by the time they are uploaded', async () => {
    const id = await sendFiles()
    const upload = uploads[0]
    outbox.discardOutboxEntry(chat, id)
    expect(upload?.signal?.aborted).toBe(true)
    // Too late to be stopped.
    const other = await sendFiles()
    store.getState().remove(chat, other)
    await finish()
    expect(sent).toEqual([])
  })
})
