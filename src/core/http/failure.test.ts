/*
 * Checks that a refusal's code is taken from the first place, in the caller's order, that holds
 * usable text, and that a status needs a real answer.
 */
import { expect, test } from 'vitest'
import { type CodePlace, serverCodeOf, statusOf } from './failure.ts'
import { HttpError } from './http-client.ts'

// Order decides when several places hold a code. "Error: NO_WAY: no" has no prefix, as the pattern
// wants capitals from the very start, so the next place gives "A"; a numeric 409 is passed over
// too.
test.each<[unknown, CodePlace[] | undefined, string | null]>([
  [{ code: 'A', message: 'OWN_CHILD: no' }, ['code', 'messagePrefix'], 'A'],
  [{ code: 'A', message: ['OWN_CHILD: no'] }, ['messagePrefix', 'code'], 'OWN_CHILD'],
  [{ code: 'A', message: 'Error: NO_WAY: no' }, ['messagePrefix', 'code'], 'A'],
  [{ code: 409, message: { code: 'in_past' } }, ['code', 'wrappedCode'], 'in_past'],
  [{ code: ' ', message: [], error: 'BLOCKED' }, ['code', 'message', 'error'], 'BLOCKED'],
  [{ reason: 'late', message: 'slot_taken' }, ['code', 'reason', 'messageWord'], 'late'],
  [{ message: ' slot_taken ' }, ['messageWord'], 'slot_taken'],
  [{ message: 'slot is taken' }, ['messageWord'], null],
  [{ error: 'Conflict' }, undefined, null],
  ['<html>Bad gateway</html>', undefined, null],
  [null, ['wrappedCode', 'messagePrefix'], null],
])('%j read by %j names %j', (data, order, expected) => {
  expect(serverCodeOf(new HttpError('refused', { status: 409, data }), order)).toBe(expected)
})

// The last row has the right fields on a plain Error: the class counts, not the shape.
test.each([
  [new HttpError('refused', { status: 404, data: { code: 'GONE' } }), 404, 'GONE'],
  [new HttpError('no answer'), null, null],
  [Object.assign(new Error('our own'), { status: 404, code: 'GONE' }), null, null],
])('only an answer has a status and a code: %s', (failure, status, code) => {
  expect([statusOf(failure), serverCodeOf(failure)]).toEqual([status, code])
})
