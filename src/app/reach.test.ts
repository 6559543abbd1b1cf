import type { RouteObject } from 'react-router'
import { expect, test } from 'vitest'
import { createPart, type Part } from '#ui/screen/part.ts'
import { type Audience, partsInReach } from './reach.ts'

const names = new Map<Part<unknown>, string>()

function route(path: string, name: string, audience?: Audience, children?: RouteObject[]) {
  const part = createPart(async () => name)
  names.set(part, name)
  return { path, children, handle: { parts: [part], audience } }
}

const routes = [
  route('/login', 'login', 'signedOut'),
  route('/login/legal/:doc', 'terms', 'signedOut'),
  route('/register', 'register', 'newcomer'),
  route('/events/:id', 'event'),
  route('/account-setup', 'setup', 'signedIn'),
  route('/practitioner', 'desk', 'practitioner', [route('', 'clients'), route('tasks', 'tasks')]),
  route('/', 'shell', 'guardian', [
    route('', 'chat'),
    route('rooms/:id/details', 'details'),
    route('rooms/:id', 'room'),
    route('plan', 'plan'),
    { path: 'manage', handle: { ...route('', 'manage').handle, isSeldom: true } },
  ]),
]

test.each([
  ['signedOut', '/login', 'login'],
  ['signedOut', '/plan', ''],
  ['signedOut', '/register', ''],
  ['signedOut', '/login/legal/terms', 'terms'],
  ['signedOut', '/events/7', 'event'],
  ['newcomer', '/login', 'login register'],
  ['guardian', '/', 'shell chat plan room details setup'],
  ['guardian', '/rooms/7', 'shell room details chat plan setup'],
  ['guardian', '/manage', 'shell manage chat plan room details setup'],
  ['guardian', '/account-setup', 'setup shell chat plan room details'],
  ['guardian', '/practitioner/tasks', 'shell chat plan room details setup'],
  ['practitioner', '/', 'desk clients tasks setup'],
  ['practitioner', '/practitioner/tasks', 'desk tasks clients setup'],
] as const)('%s at %s: %s', (who, path, expected) => {
  const parts = partsInReach(routes, who, path)
  expect(parts.map((part) => names.get(part)).join(' ')).toBe(expected)
})
