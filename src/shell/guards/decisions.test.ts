import { expect, test } from 'vitest'
import type { LegalCurrent } from '#core/legal/legal-versions.ts'
import type { LegalRead } from '#core/legal/use-legal-current.ts'
import type { Persona } from '#core/persona/model.ts'
import {
  decideAccountSetup,
  decidePersonaGate,
  decideRegistration,
  isLegalPage,
  legacyRedirectTarget,
  personaToSwitchTo,
} from './decisions.ts'

test.each<[Persona, Persona, string, string]>([
  // home, active persona, address → what happens
  ['guardian', 'guardian', '/journey', 'show'],
  ['practitioner', 'practitioner', '/practitioner?apc=practitioner', 'show'],
  ['practitioner', 'guardian', '/practitioner/tasks?apc=practitioner', 'switch to practitioner'],
  ['guardian', 'guardian', '/?apc=practitioner', 'switch to practitioner'],
  ['practitioner', 'practitioner', '/practitioner?apc=family', 'switch to guardian'],
  ['practitioner', 'guardian', '/practitioner/tasks', 'go to /'],
  ['practitioner', 'guardian', '/practitioner/tasks?apc=family', 'go to /'],
  ['guardian', 'practitioner', '/chat/42?apc=admin', 'go to /practitioner/chat'],
  ['guardian', 'practitioner', '/journey', 'go to /practitioner'],
])('the home of the %s, opened by a %s at %s: %s', (home, active, address, outcome) => {
  const { pathname, search } = new URL(address, 'https://app.example')
  const wanted = personaToSwitchTo(search, active)
  const decision = decidePersonaGate(home, active, wanted, pathname, true)
  const said = {
    show: () => 'show',
    switch: () => `switch to ${(decision as { persona: Persona }).persona}`,
    redirect: () => `go to ${(decision as { to: string }).to}`,
  }
  expect(said[decision.kind]()).toBe(outcome)
})

test('without practitioners, a home takes no notice of personas', () => {
  expect(decidePersonaGate('guardian', 'practitioner', 'practitioner', '/', false)).toEqual({
    kind: 'show',
  })
})

test.each<[string, Persona, Persona | null, boolean, string]>([
  ['/journey/growth/3', 'guardian', 'practitioner', true, '/practitioner?apc=practitioner'],
  ['/settings/security', 'practitioner', 'guardian', true, '/settings?apc=family'],
  ['/settings/security', 'practitioner', null, true, '/practitioner/settings'],
  ['/settings/security', 'practitioner', null, false, '/settings'],
  ['/chat', 'guardian', null, true, '/'],
])(
  '%s, opened by a %s, wanting %s (practitioners: %s), leads to %s',
  (path, active, wanted, skills, target) => {
    expect(legacyRedirectTarget(path, active, wanted, skills)).toBe(target)
  },
)

const nameless = { uid: 'u1', username: 'qu_812', displayName: 'qu_812' }

test('an account without a name is set up first, once it is known', () => {
  expect(decideAccountSetup('/journey', nameless)).toBe('/account-setup')
  expect(decideAccountSetup('/account-setup/persona', nameless)).toBe('/account-setup')
  expect(decideAccountSetup('/account-setup', nameless)).toBeNull()
  expect(decideAccountSetup('/journey', { ...nameless, displayName: 'Nasrin' })).toBeNull()
  expect(decideAccountSetup('/journey', undefined)).toBeNull()
})

test.each([
  ['/legal/terms', true],
  ['/practitioner/legal/privacy', true],
  ['/settings/legal/terms', false],
  ['/legal', false],
])('%s is a legal page: %s', (path, isLegal) => {
  expect(isLegalPage(path)).toBe(isLegal)
})

const v2: LegalCurrent = {
  termsVersion: 'v2',
  privacyVersion: 'v1',
  termsUrl: 'https://legal.example/terms',
  privacyUrl: 'https://legal.example/privacy',
  lang: 'fa',
}

test.each<[string, boolean, boolean, LegalRead, 'show' | 'wait' | 'leave']>([
  ['nothing pending', false, true, { status: 'off' }, 'leave'],
  ['accepted on this page', true, true, { status: 'failed' }, 'show'],
  ['not known yet', true, false, { status: 'loading' }, 'wait'],
  ['unreadable', true, false, { status: 'failed' }, 'leave'],
  ['these versions accepted on the device', true, false, { status: 'on', current: v2 }, 'show'],
  [
    'newer versions',
    true,
    false,
    { status: 'on', current: { ...v2, termsVersion: 'v3' } },
    'leave',
  ],
  ['no versions, and no consent without them', true, false, { status: 'off' }, 'leave'],
])('registration, %s', (_case, isPending, accepted, legal, outcome) => {
  const hasConsent = (current: LegalCurrent | null) => current?.termsVersion === 'v2'
  expect(decideRegistration(isPending, accepted, legal, hasConsent)).toBe(outcome)
})
