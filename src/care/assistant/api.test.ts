/*
 * Runs the assistant client against a lab service with a fake clock, and checks consent, the life
 * of a thread, the markers in answers and the handling of malformed replies. Each test gets its
 * own lab. Questions are sent through the lab's driver, and answers are read back over HTTP once
 * the clock has moved on.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { isAssistantConfirmationPrompt } from '#chat/assistant/confirmation-prompt.ts'
import { extractOpenClientTargets } from '#lib/messages/assistant-markers.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { ELHAM, MARYAM, REZA } from '../../../services/testing/people.ts'
import { httpOnLab } from '../testing/http-on-lab.ts'
import { createPractitionerAssistantClient } from './api.ts'
import { isPractitionerConsentValid } from './records.ts'

let clock: FakeClock
let lab: Lab

const http = (phone: string) => httpOnLab(lab, clock, phone, 'practitioner')
/**
 * Builds a client for the person with this phone number, on the lab's addresses.
 */
const api = (phone: string) =>
  createPractitionerAssistantClient(
    { ...lab.config, familybotApiBaseUrl: 'http://app.lab/api/familybot' },
    http(phone),
  )

/** The newest message of a conversation, when the assistant has had its time. */
async function newest(phone: string, conversation: string): Promise<string> {
  // Moves the fake clock by five seconds without any real waiting; reading at once would find the
  // question still newest.
  await clock.advance(5000)
  const address = `${lab.config.apiBaseUrl}/chat-v2/conversations/${conversation}/messages`
  const { data } = await http(phone).get<{ messages: { body: string }[] }>(address)
  return data.messages.at(-1)?.body ?? ''
}

/**
 * When the assistant stays silent, the result is the question itself, and the tests use that as
 * the sign of no answer.
 */
function ask(phone: string, conversation: string, question: string): Promise<string> {
  lab.driver.as(phone).send(conversation, question)
  return newest(phone, conversation)
}

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => {
  // A complaint collected by the lab fails the test even when its own expectations passed.
  expect(lab.complaints).toEqual([])
  lab.close()
})

it('answers only between accepting and withdrawing', async () => {
  // Opening a thread needs no consent; only the answers depend on it.
  const { conversationRef } = await api(REZA).openThread()
  expect(isPractitionerConsentValid(await api(REZA).getConsent())).toBe(false)
  // The echo means that nobody answered: the practitioner's own message is still the last.
  expect(await ask(REZA, conversationRef, 'Hello')).toBe('Hello')
  expect(isPractitionerConsentValid(await api(REZA).setConsent('accept'))).toBe(true)
  expect(await ask(REZA, conversationRef, 'Hello')).toContain('You can ask me')
  expect(isPractitionerConsentValid(await api(REZA).setConsent('withdraw'))).toBe(false)
  expect(await ask(REZA, conversationRef, 'Hello')).toBe('Hello')
})

// An absent version is accepted, but an explicit null or an older version is not, and neither is
// having no consent at all.
it.each([
  [{ status: 'ACCEPTED' }, true],
  [{ status: 'ACCEPTED', consentVersion: null }, false],
  [{ status: 'ACCEPTED', consentVersion: 'practitioner-ai-v0' }, false],
  [undefined, false],
])('the consent %j holds: %s', (consent, isValid) => {
  expect(isPractitionerConsentValid(consent)).toBe(isValid)
})

it('keeps one thread a client, also when the family has ended it', async () => {
  const { childRef } = lab.driver.care.connect(REZA, MARYAM)
  const [ofAnother] = lab.driver.care.clientsOf(ELHAM)
  // A child of another practitioner's client is refused with a 404.
  await expect(api(REZA).openThread(ofAnother?.childRef)).rejects.toThrow('404')
  await api(REZA).setConsent('accept')
  const thread = await api(REZA).openThread(childRef)
  const { conversationRef } = thread
  expect(thread).toMatchObject({ created: true, clientRef: childRef })
  expect(await ask(REZA, conversationRef, 'How is she?')).toContain('نیکا')

  lab.driver.care.revoke(REZA, MARYAM)
  // After the family's revocation the same conversation comes back, now with created false, and
  // the assistant still replies in it.
  expect(await api(REZA).openThread(childRef)).toEqual({ ...thread, created: false })
  const preview = await ask(REZA, conversationRef, 'How is she?')
  expect(preview).toContain('has ended')
  // Both answers count as unread although newest has fetched them: reading messages over HTTP does
  // not mark them as read.
  expect(await api(REZA).listThreads()).toMatchObject([
    { conversationRef, clientRef: childRef, lastMessage: { preview }, unread: 2 },
  ])
})

it.each([
  ['my clients?', 'Remind me', 'A report, please'],
  ['مراجعان من؟', 'یادم بینداز', 'یک گزارش بنویس'],
])('writes markers that the chat understands: %s', async (clients, reminder, report) => {
  const conversationId = lab.driver.thread(ELHAM)
  const newestThree = lab.driver.care.clientsOf(ELHAM).slice(0, 3)
  expect(extractOpenClientTargets(await ask(ELHAM, conversationId, clients))).toEqual(
    newestThree.map(({ childRef }) => childRef),
  )
  expect(isAssistantConfirmationPrompt(await ask(ELHAM, conversationId, reminder))).toBe(true)
  // The reply in Persian means yes, so what follows is an answer and no longer a question to
  // confirm.
  expect(isAssistantConfirmationPrompt(await ask(ELHAM, conversationId, 'بله'))).toBe(false)

  const messageId = lab.driver.as(ELHAM).send(conversationId, report)
  // The report gets no answer at first. Only the retry for this very message id brings one, so the
  // newest message then differs from the request.
  expect(await newest(ELHAM, conversationId)).toBe(report)
  const retry = `${lab.config.apiBaseUrl}/chat-v2/bot/retry-turn`
  await http(ELHAM).post(retry, { conversationId, messageId })
  expect(await newest(ELHAM, conversationId)).not.toBe(report)
})

it('makes what it can of odd answers', async () => {
  const answerNext = (body: unknown) =>
    lab.driver.fault({ path: /practitioner-assistant/, answer: { status: 200, body } })
  answerNext({ threads: [] })
  // An object where a list is expected gives an empty list instead of an error.
  expect(await api(ELHAM).listThreads()).toEqual([])
  // The first row is dropped for its empty reference. The second is kept, with -1 unread turned
  // into 0 and a last message without preview into null.
  answerNext([{ conversationRef: '' }, { conversationRef: 'a', unread: -1, lastMessage: {} }])
  expect(await api(ELHAM).listThreads()).toEqual([
    { conversationRef: 'a', clientRef: null, lastMessage: null, lastActivityAt: '', unread: 0 },
  ])
  answerNext({ created: true })
  await expect(api(ELHAM).openThread()).rejects.toThrow('chat: no practitioner assistant thread')
})
