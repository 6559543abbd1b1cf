import { expect, test } from 'vitest'
import type { Persona } from '../persona/model.ts'
import {
  activeTabFor,
  isSecondaryTabRoot,
  legacyNavItems,
  navTabsFor,
  upLocationFor,
} from './tabs.ts'

test.each<[Persona, string, string, { tab: string | undefined; up: string; below: boolean }]>([
  ['guardian', '/', '', { tab: 'chat', up: '/', below: false }],
  ['guardian', '/chat/7', '', { tab: 'chat', up: '/', below: false }],
  ['guardian', '/today', '?', { tab: 'today', up: '/', below: true }],
  ['guardian', '/today', '?day=2', { tab: 'today', up: '/today', below: false }],
  ['guardian', '/journey/', '', { tab: 'child', up: '/', below: true }],
  ['guardian', '/journeys', '', { tab: 'more', up: '/more', below: false }],
  ['guardian', '/settings/connections', '', { tab: 'more', up: '/more', below: false }],
  ['practitioner', '/practitioner', '', { tab: 'clients', up: '/practitioner', below: false }],
  [
    'practitioner',
    '/practitioner/clients/7',
    '',
    { tab: 'clients', up: '/practitioner', below: false },
  ],
  [
    'practitioner',
    '/practitioner/settings',
    '',
    { tab: 'more', up: '/practitioner/more', below: false },
  ],
  ['practitioner', '/practitioner/more', '', { tab: 'more', up: '/practitioner', below: false }],
])('%s on %s%s', (persona, path, query, { tab, up, below }) => {
  expect(activeTabFor(navTabsFor(persona), path)?.key).toBe(tab)
  expect(upLocationFor(persona, path, query)).toBe(up)
  expect(isSecondaryTabRoot(persona, path, query)).toBe(below)
})

test.each([
  [true, '/rooms/3', 'rooms'],
  [false, '/support', 'chats'],
])('the rail with rooms %s marks %s as %s', (hasRooms, path, key) => {
  const items = legacyNavItems(hasRooms)
  expect(activeTabFor(items, path)?.key).toBe(key)
  expect(items).toHaveLength(hasRooms ? 5 : 4)
})
