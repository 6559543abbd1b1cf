import { expect, it } from 'vitest'
import {
  buildCallChipBody,
  CALL_CHIP_MARKER,
  callChipPreviewLabel,
  parseCallChip,
} from './call-chip.ts'

const call = {
  roomId: 'r',
  callType: 'voice',
  callerId: 'u',
  callerName: 'مریم',
  createdAt: '2026-03-01T10:00:00Z',
} as const

it('reads what it wrote', () => {
  expect(parseCallChip(buildCallChipBody(call))).toEqual({ v: 1, ...call })
})

it('reads what others wrote with care', () => {
  const strange = {
    roomId: 'r',
    callId: '',
    callType: 7,
    callerName: null,
    outcome: 'lost',
    v: '2',
  }
  expect(parseCallChip(CALL_CHIP_MARKER + JSON.stringify(strange))).toEqual({
    v: 1,
    roomId: 'r',
    callType: 'video',
    callerId: '',
    callerName: '',
    createdAt: '',
  })
})

it.each([
  '',
  'Hello',
  '{"roomId":"r"}',
  ...['{"roomId":', 'null', '{"roomId":""}'].map((json) => CALL_CHIP_MARKER + json),
])('finds no call in %j', (text) => expect(parseCallChip(text)).toBeNull())

it.each([
  [buildCallChipBody(call), 'Voice call'],
  [buildCallChipBody({ ...call, outcome: 'declined' }), 'Voice call'],
  [buildCallChipBody({ ...call, outcome: 'cancelled' }), 'Missed voice call'],
  [`${CALL_CHIP_MARKER}{"roomId":"r"}`, 'Video call'],
  [`${CALL_CHIP_MARKER}{"callType": "video","outcome" :"missed","call`, 'Missed video call'],
  [`${CALL_CHIP_MARKER}{"room`, 'Call'],
  ['Voice call', null],
])('calls %j %s in lists', (text, label) => expect(callChipPreviewLabel(text)).toBe(label))
