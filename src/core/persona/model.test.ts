/*
 * Checks how account and token combine: the account's persona wins, the token fills in where that
 * is missing or unknown, like `specialist`, and the list comes out in the order of `PERSONAS`.
 */
import { expect, test } from 'vitest'
import { personaStateOf } from './model.ts'

test.each([
  // what the account says, what the token says → active, all
  [
    { apc: 'family', personas: ['practitioner', 'family'] },
    'practitioner',
    'guardian',
    'guardian practitioner',
  ],
  [undefined, 'practitioner', 'practitioner', 'practitioner'],
  [
    { apc: 'specialist', personas: ['specialist', 'family'] },
    'practitioner',
    'practitioner',
    'guardian practitioner',
  ],
  [{ personas: ['guardian'] }, undefined, null, 'guardian'],
])('personaStateOf(%o, %s)', (me, tokenApc, active, personas) => {
  expect(personaStateOf(me, tokenApc)).toEqual({ active, personas: personas.split(' ') })
})
