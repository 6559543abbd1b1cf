/*
 * Checks which address each kind of connection uses, given its scheme, whether it is local, and
 * whether the page is secure.
 */
import { expect, it } from 'vitest'
import { conversationAddress, creationAddress, notificationsAddress } from './addresses.ts'

const API = 'https://api.quorel.example'

// Only the last row depends on the page: a secure one replaces the plain address with the secure
// API base.
it.each([
  // address, conversation on a secure page, on a plain page, creation, notifications
  ['localhost:3001', 'http://localhost:3001', 'http://localhost:3001'],
  ['https://127.0.0.1', 'https://127.0.0.1', 'https://127.0.0.1'],
  ['https://a.example/x', 'https://a.example/x', 'https://a.example/x'],
  ['a.example:8443', 'https://a.example:8443', 'https://a.example:8443'],
  ['http://a.example', API, 'http://a.example'],
])('%s', (address, onSecurePage, otherwise) => {
  expect(conversationAddress(address, API, true)).toBe(onSecurePage)
  expect(conversationAddress(address, API, false)).toBe(otherwise)
  expect(creationAddress(address)).toBe(otherwise)
})

it('never sends a token to a plain address when there is a secure one', () => {
  // The API base is plain too, so the node's own address is upgraded instead.
  expect(conversationAddress('http://a.example', 'http://api.example', true)).toBe(
    'https://a.example',
  )
  expect(notificationsAddress('http://a.example')).toBe('https://a.example')
})
