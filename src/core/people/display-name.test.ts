/*
 * Checks what name and initials a person gets, in English because the label for a stranger comes
 * from the language texts. Two generated ids are remembered first, one with a real name and one
 * whose name is just its id, to meet both outcomes of the contact lookup.
 */
import { beforeEach, expect, test } from 'vitest'
import { setLanguage } from '../language/language.ts'
import { useAuthStore } from '../session/page-session.ts'
import { rememberContact } from './contact-names.ts'
import { displayNameFor, initialsFor } from './display-name.ts'

beforeEach(() => {
  setLanguage('en', { store: false })
  // Must come before the contacts: without a token nothing is remembered.
  useAuthStore.setState({ token: 'of Sara' })
  rememberContact('usr_00000001', { displayName: 'Reza' })
  rememberContact('usr_00000002', { displayName: 'usr_00000002' })
})

// `fam` needs ten hex digits to count as generated, so the id with nine is shown as it stands.
test.each([
  [{ name: '  Sara  Karimi ' }, 'Sara Karimi'],
  [{ name: 'Sara sara Karimi' }, 'Sara Karimi'],
  [{ name: '\u202e Sara\u2067' }, 'Sara'],
  [{ name: '\u202e', userId: 'sara' }, 'sara'],
  [{ name: 'Ali Reza Ali' }, 'Ali Reza Ali'],
  [{ name: 'Helper', userId: ' fbot_x ' }, 'Quorel'],
  [{ name: 'fbot_x' }, 'Quorel'],
  [{ name: 'usr_0123456789', userId: 'sara' }, 'Someone'],
  [{ userId: 'usr_00000001' }, 'Reza'],
  [{ userId: 'usr_00000002' }, 'Someone'],
  [{ userId: 'qbot_0123abcd' }, 'Someone'],
  [{ userId: 'fam0123456789' }, 'Someone'],
  [{ userId: 'fam012345678' }, 'fam012345678'],
  [{ name: ' ', userId: '', id: 'user-12' }, 'user-12'],
  [{ name: null }, 'Unknown'],
])('%j is called %s', (person, name) => {
  expect(displayNameFor(person)).toBe(name)
})

test.each([
  ['sara karimi rad', 'SK'],
  [' sara ', 'SA'],
  ['سارا کریمی', 'سک'],
  ['🌱 Sara', '🌱S'],
  ['  ', 'U'],
])('%j has the initials %s', (name, initials) => {
  expect(initialsFor(name)).toBe(initials)
})
