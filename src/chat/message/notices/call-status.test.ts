import { expect, it } from 'vitest'
import type { CallRecord } from '#core/records/call.ts'
import type { CallChip } from '#lib/messages/call-chip.ts'
import { callStatus } from './call-status.ts'

const chip = (rest: Partial<CallChip>): CallChip => ({
  ...{ v: 1, roomId: 'r', callType: 'voice', callerId: 'a', callerName: '' },
  createdAt: '2026-03-01T10:00:00Z',
  ...rest,
})
const active = (rest: Partial<CallRecord>): CallRecord => ({ callId: 'c2', roomId: 'r', ...rest })

it.each([
  [{ callId: 'c2' }, active({ state: 'ringing' }), 'ringing', true],
  [{ callId: 'c1' }, active({ state: 'ringing' }), 'callerCalled', false],
  [{ callId: 'c2' }, active({ state: 'declined' }), 'callerCalled', false],
  [{}, active({ state: 'accepted', expiresAt: '2026-03-01T10:01:30Z' }), 'inProgress', true],
  [{}, active({ state: 'accepted', expiresAt: '2026-03-01T10:02:00Z' }), 'callerCalled', false],
  [{}, active({ state: 'accepted' }), 'callerCalled', false],
] as const)('takes a call %j for live only when it is %j', (fields, call, text, isLive) => {
  expect(callStatus(chip(fields), call, false)).toMatchObject({ text, isLive })
})

it.each([
  ['missed', 'noAnswer', 'missed', true],
  ['cancelled', 'cancelledOwn', 'missed', true],
  ['declined', 'declinedOwn', 'declined', false],
  ['ended', 'ended', 'ended', false],
] as const)('tells of a call that was %s', (outcome, own, others, isAlert) => {
  const call = chip({ outcome })
  expect(callStatus(call, null, true)).toMatchObject({ text: own, isAlert: false })
  expect(callStatus(call, null, false)).toMatchObject({ text: others, isAlert })
})
