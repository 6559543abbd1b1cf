import { io } from 'socket.io-client'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { LabSocket } from '../ground/in-process-socket.ts'
import { createLab, type Lab } from '../lab.ts'
import { serveLab } from '../server.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, SARA } from '../testing/people.ts'

let clock: FakeClock
let lab: Lab

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => lab.close())

/** A client of a person that has connected, and everything it heard. */
async function connect(phone: string, namespace = '/chat-v2') {
  const { access_token: token } = lab.driver.signIn(phone)
  const socket = lab.connect(lab.config.apiBaseUrl + namespace, { auth: { token } })
  const texts: string[] = []
  socket.on('chat:messages', ({ messages }) => texts.push(messages[0].body))
  socket.connect()
  await clock.settle()
  const ask = async (event: string, payload: object) => {
    let answer: unknown
    socket.emit(event, payload, (given: unknown) => {
      answer = given
    })
    await clock.settle()
    return answer as Record<string, unknown>
  }
  const read = async (path: string) => {
    const headers = { Authorization: `Bearer ${token}` }
    const response = await lab.fetch(`${lab.config.apiBaseUrl}/chat-v2/${path}`, { headers })
    return response.json()
  }
  return { socket, texts, ask, read }
}

it('takes a repeated message once, and brings all to everybody in one order without gaps', async () => {
  const group = lab.driver.group('همراهان نیکا')
  const people = [await connect(MARYAM), await connect(AMIR)] as const
  for (const { ask } of people) await ask('chat:subscribe', { conversationId: group })
  const [maryam, amir] = people
  const message = { conversationId: group, messageId: 'm-1', type: 'text', body: 'first' }

  lab.driver.fault({ event: 'chat:append', lose: 'answer' })
  expect(await maryam.ask('chat:append', message)).toBeUndefined()
  lab.driver.as(SARA).send(group, 'second')
  expect(await maryam.ask('chat:append', message)).toMatchObject({ level: 'accepted' })
  await amir.ask('chat:append', { ...message, messageId: 'm-3', body: 'third' })

  for (const { texts } of people) expect(texts).toEqual(['first', 'second', 'third'])
  const { messages } = await maryam.read(`conversations/${group}/messages?limit=3`)
  expect(messages.map(({ body }: { body: string }) => body)).toEqual(maryam.texts)
  const [first, , third] = messages
  expect(third.serverSeq).toBe(first.serverSeq + 2)
})

interface Ids {
  owner: string
  messageId: string
}

it.each([
  [
    'a field that it does not know',
    'chat:append',
    () => ({ messageId: 'm', type: 'text', body: 'x', colour: 'red' }),
    'VALIDATION',
  ],
  [
    'new words for what somebody else said',
    'chat:edit',
    ({ messageId }: Ids) => ({ messageId, newText: 'x' }),
    'NOT_EDITABLE',
  ],
  [
    'what only admins decide',
    'chat:remove-user',
    ({ owner }: Ids) => ({ userId: owner }),
    'FORBIDDEN',
  ],
])('refuses %s', async (_what, event, fieldsFor, code) => {
  const conversationId = lab.driver.group('همراهان نیکا')
  const ids = {
    owner: lab.driver.person(MARYAM).uid,
    messageId: lab.driver.as(SARA).send(conversationId, 'mine'),
  }
  const amir = await connect(AMIR)
  expect(await amir.ask(event, { conversationId, ...fieldsFor(ids) })).toMatchObject({ code })
  expect(lab.complaints).toHaveLength(code === 'VALIDATION' ? 1 : 0)
})

it('keeps outsiders out of a group, and those who blocked each other apart', async () => {
  const group = lab.driver.group('همراهان نیکا')
  const elham = await connect(ELHAM)
  expect(await elham.ask('chat:subscribe', { conversationId: group })).toMatchObject({
    code: 'NOT_FOUND',
  })
  const direct = lab.driver.direct(MARYAM, ELHAM)
  lab.driver.as(MARYAM).act('chat:block-user', {
    blockedUserId: lab.driver.person(ELHAM).uid,
    origin: 'chat',
  })
  const message = { conversationId: direct, messageId: 'm', type: 'text', body: 'hello' }
  expect(await elham.ask('chat:append', message)).toMatchObject({
    level: 'rejected',
    code: 'BLOCKED',
  })
})

it('lets a message expire for everybody, at its time', async () => {
  const direct = lab.driver.direct(MARYAM, SARA)
  const maryam = await connect(MARYAM)
  await maryam.ask('chat:subscribe', { conversationId: direct })
  const deleted: unknown[] = []
  maryam.socket.on('chat:deleted', (event) => deleted.push(event))
  const messageId = lab.driver.as(SARA).send(direct, 'soon gone', { expiresInMs: 10_000 })
  const newest = async () =>
    (await maryam.read(`conversations/${direct}/messages?limit=1`)).messages[0]

  await clock.advance(9_999)
  expect((await newest()).messageId).toBe(messageId)
  await clock.advance(1)
  expect(deleted).toMatchObject([{ messageId }])
  expect((await newest()).messageId).not.toBe(messageId)
})

/** Lives through refusals, breaks and returns, and writes down what the socket said. */
async function liveThrough(realLab: Lab, socket: LabSocket, token: string): Promise<unknown[]> {
  const group = realLab.driver.group('همراهان نیکا')
  const heard: unknown[] = []
  const happened = (event: string) =>
    new Promise<void>((resolve) => {
      const once = (given: unknown) => {
        socket.off(event, once)
        heard.push([event, given instanceof Error ? given.message : given, socket.active])
        resolve()
      }
      socket.on(event, once)
    })
  const meet = (event: string, cause: () => void) => {
    const met = happened(event)
    cause()
    return met
  }

  await meet('connect_error', () => socket.connect())
  socket.auth = { token }
  await meet('connect', () => socket.connect())
  await new Promise((resolve) => socket.emit('chat:subscribe', { conversationId: group }, resolve))
  await meet('chat:activity', () => realLab.driver.as(SARA).type(group))
  await meet('disconnect', () => realLab.driver.cutSockets(MARYAM))
  const answers: unknown[] = []
  const kept = new Promise<void>((resolve) => {
    socket.emit('chat:subscribe', { conversationId: group }, (answer: unknown) => {
      answers.push(answer)
      resolve()
    })
  })
  await meet('connect', () => socket.connect())
  await kept
  realLab.driver.fault({ event: 'chat:subscribe', cut: true })
  const lost = new Promise<void>((resolve) => {
    socket.timeout(5000).emit('chat:subscribe', { conversationId: group }, (error: Error) => {
      answers.push(error.message)
      resolve()
    })
  })
  await lost
  await meet('connect', () => socket.connect())
  await meet('disconnect', () => realLab.driver.cutSockets(MARYAM, 'ended'))
  realLab.driver.restart(60_000)
  await meet('connect_error', () => socket.connect())
  socket.disconnect()
  return [...heard, ...answers, socket.connected, socket.active]
}

it('is the same within the process and over the network', async () => {
  const stories = await Promise.all(
    [false, true].map(async (isReal) => {
      const own = createLab({ seed: 1 })
      const served = isReal ? await serveLab(own) : null
      const address = served
        ? `http://127.0.0.1:${served.servicesPort}/chat-v2`
        : `${own.config.apiBaseUrl}/chat-v2`
      const options = { auth: { token: 'expired' }, transports: ['websocket'], reconnection: false }
      const socket = served
        ? (io(address, { ...options, autoConnect: false, forceNew: true }) as unknown as LabSocket)
        : own.connect(address, options)
      const story = await liveThrough(own, socket, own.driver.signIn(MARYAM).access_token)
      expect(own.complaints).toEqual([])
      await served?.close()
      own.close()
      return story
    }),
  )
  expect(stories[0]).toEqual(stories[1])
  expect(stories[0]).toContainEqual(['disconnect', 'io server disconnect', false])
})
