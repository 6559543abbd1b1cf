import { expect, test } from 'vitest'
import { appRelativePath, personaFromQuery, stripApcParam } from './app-path.ts'
import { pushOpenTarget } from './push-target.ts'

const ORIGIN = 'https://app.quorel.example'

test('a path never leads out of the app', () => {
  const refused = [
    '//evil.example/x',
    '/\\evil.example',
    '/.//evil.example',
    '/chat/..//evil.example',
    '/%2e//evil.example',
    '/\t/evil.example',
    '/a\\b',
    '/a\u007f',
    'https://evil.example/',
    'javascript:alert(1)',
    'chat/1',
    '',
    `/${'a'.repeat(2048)}`,
    undefined,
  ]
  expect(refused.filter((path) => appRelativePath(path, ORIGIN) !== null)).toEqual([])

  expect(appRelativePath('/chat/1?x=2#m', ORIGIN)).toBe('/chat/1?x=2#m')
  expect(appRelativePath('/chat/../login?next=//a', ORIGIN)).toBe('/login?next=//a')
  expect(appRelativePath(`/${'a'.repeat(2047)}`, ORIGIN)).toHaveLength(2048)
})

test.each([
  [{ type: 'chat.message', url: '/chat/c:1:2', apc: 'guardian' }, '/chat/c:1:2?apc=family'],
  [
    { type: 'clinic.report_ready', url: '/r?apc=family&a=1#b', apc: 'practitioner' },
    '/r?apc=practitioner&a=1#b',
  ],
  [{ url: '/chat/1', apc: 'admin' }, '/chat/1'],
  [{ type: 'of.tomorrow', url: '/x', apc: 'practitioner' }, '/?apc=practitioner'],
  [{ type: 'of.tomorrow', url: '/x' }, '/'],
  [{ type: 'chat.message' }, null],
])('a notification with %j opens %s', (data, target) => {
  expect(pushOpenTarget(data, ORIGIN)).toBe(target)
})

test('an address names a persona once', () => {
  expect(['?apc=family', '?apc=practitioner', '?apc=admin', ''].map(personaFromQuery)).toEqual([
    'guardian',
    'practitioner',
    null,
    null,
  ])
  expect(stripApcParam('?apc=family&tab=2&apc=practitioner')).toBe('?tab=2')
  expect(stripApcParam('?apc=family')).toBe('')
})
