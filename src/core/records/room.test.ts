import { expect, it } from 'vitest'
import { HttpError } from '../http/http-client.ts'
import { roomsErrorOf } from './room.ts'

it.each([
  [
    { code: 'FULL', message: 'No seat left' },
    { code: 'FULL', message: 'No seat left' },
  ],
  [
    { message: { code: 'FULL', message: 'No seat left' } },
    { code: 'FULL', message: 'No seat left' },
  ],
  [
    { code: 'FULL', message: 'FULL: No seat left' },
    { code: 'FULL', message: 'No seat left' },
  ],
  [{ code: 'INVALID', message: ['title is missing'] }, { code: 'INVALID' }],
  ['<h1>Bad gateway</h1>', {}],
  [null, {}],
])('reads why the rooms service refused: %j', (data, expected) => {
  expect(roomsErrorOf(new HttpError('refused', { status: 409, data }))).toEqual(expected)
  expect(roomsErrorOf(new HttpError('no answer'))).toEqual({})
})
