import { describe, expect, it } from 'vitest'
import { normaliseMessage } from '#realtime/messages/message-records.ts'
import { assistantSuggestions } from './suggestions.ts'
import { isInterrupted, supposedThinking, unansweredMessage } from './unanswered.ts'

const ME = 'fam_me'
const MINUTE = 60_000
const NOON = Date.UTC(2026, 2, 21, 12)

const message = (senderId: string, createdAt = new Date(NOON - MINUTE).toISOString()) =>
  normaliseMessage({
    messageId: `${senderId} ${createdAt}`,
    conversationId: 'c:fam_me:fbot_quorel',
    senderId,
    type: 'text',
    body: 'Hello',
    createdAt,
  })

/** The device is a minute ahead of the service. */
const clock = { onDevice: (time: string) => Date.parse(time) + MINUTE }
const MINE = message(ME)
const ANSWER = message('fbot_quorel')

describe('an answer that does not come', () => {
  it('is missed 40 s after the question, or after it was asked for again', () => {
    const unanswered = unansweredMessage([ANSWER, MINE], ME, clock)
    if (!unanswered) throw new Error('Nobody has answered')
    expect(isInterrupted(unanswered, 0, NOON + 39_000)).toBe(false)
    expect(isInterrupted(unanswered, 0, NOON + 40_000)).toBe(true)
    expect(isInterrupted(unanswered, NOON + 41_000, NOON + 80_000)).toBe(false)
  })

  it('is supposed to be thought about for 90 s', () => {
    const unanswered = unansweredMessage([MINE], ME, clock)
    expect(supposedThinking(unanswered, NOON + 90_000)?.since).toBe(NOON)
    expect(supposedThinking(unanswered, NOON - 2000)?.since).toBe(NOON - 2000)
    expect(supposedThinking(unanswered, NOON + 90_001)).toBeNull()
  })

  it.each([
    ['the last word is not mine', [MINE, ANSWER], ME],
    ['nobody is signed in', [MINE], null],
    ['nobody knows when I wrote', [message(ME, 'soon')], ME],
    ['nothing was said', [], ME],
  ])('is not waited for when %s', (_, messages, userId) => {
    expect(unansweredMessage(messages, userId, clock)).toBeNull()
  })
})

describe('the first questions', () => {
  const start = {
    isConsented: true,
    isLoaded: true,
    userId: ME,
    messages: [ANSWER],
    hasPending: false,
    skills: true,
    todayHasSomething: true,
  }

  it.each([
    ['all that there is', {}, ['suggestions.today', 'suggestions.connectTherapist']],
    ['no task without one', { todayHasSomething: false }, ['suggestions.connectTherapist']],
    ['none before consent', { isConsented: false }, []],
    ['none while the messages load', { isLoaded: false }, []],
    ['none after my first message', { messages: [MINE, ANSWER] }, []],
    ['none while it is on its way', { hasPending: true }, []],
  ])('are %s', (_, changes, keys) => {
    expect(assistantSuggestions({ ...start, ...changes })).toEqual(keys)
  })
})
