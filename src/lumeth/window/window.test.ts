import { expect, test } from 'vitest'
import { textsIn } from '#core/language/language.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import type { CompatibilityNote } from '../api/records.ts'
import { historyHandoverState } from '../history/care-history.ts'
import { isWindowOf } from '../request/care-request.ts'
import { compatibilitySentence } from './compatibility.ts'
import { canReportProblem, showsAction } from './window-actions.ts'
import './texts.ts'

test.each([
  ['accept', 'awaiting_payment', [], true],
  ['accept', 'requested', [], false],
  ['accept', 'cancelled', [], false],
  ['decline', 'cancelled', [], false],
  ['cancel', 'refunded', [], true],
  ['cancel', 'in_progress', [], false],
  ['complete', 'completed_pending', ['me'], true],
  ['complete', 'completed_pending', ['other'], false],
  ['confirm', 'completed', ['other'], true],
] as const)(
  'an unanswered "%s" and a window that is %s, done by %j',
  (verb, status, by, isDone) => {
    expect(showsAction({ status, completedBy: [...by] }, verb, 'me')).toBe(isDone)
  },
)

test('only the very same request passes for one that got no answer', () => {
  const request = {
    hostUid: 'host',
    personId: 'child',
    startsAt: '2026-01-01T10:00:00.000Z',
    endsAt: '2026-01-01T12:00:00.000Z',
    note: '',
    sections: ['likes', 'calms'],
  }
  const stored = { ...request, startsAt: '2026-01-01T13:30:00+03:30' }
  expect(isWindowOf(request, { ...stored, sections: ['calms', 'likes'] })).toBe(true)
  expect(isWindowOf(request, { ...stored, sections: ['calms', 'likes', 'medication'] })).toBe(false)
})

test.each([
  ['completed', '2026-01-01T12:00:00.000Z', true],
  ['completed', '2026-01-01T11:59:59.999Z', false],
  ['disputed', '2026-01-05T12:00:00.000Z', true],
  ['cancelled', '2026-01-09T12:00:00.000Z', false],
  ['confirmed', '', false],
] as const)('a problem with a window that is %s and ends at "%s"', (status, endsAt, can) => {
  expect(canReportProblem({ status, endsAt }, Date.parse('2026-01-08T12:00:00Z'))).toBe(can)
})

test.each([
  ['completed', 'at', 'at', 'attested'],
  ['disputed', 'at', null, 'unconfirmed'],
  ['completed', null, 'at', 'unrecorded'],
  ['cancelled', 'at', 'at', 'no_care'],
] as const)(
  'the history of a window that is %s',
  (status, arrivalReportedAt, arrivalConfirmedAt, state) => {
    expect(historyHandoverState({ status, arrivalReportedAt, arrivalConfirmedAt })).toBe(state)
  },
)

function said(key: string, params: CompatibilityNote['params'], language: 'fa' | 'en' = 'en') {
  const t = textsIn(language, 'lumeth')
  const context = { child: 'Nika', host: 'Sara' }
  const choice = (section: string, chosen: string) => `<${section} ${chosen}>`
  return withoutDirectionOverrides(
    compatibilitySentence({ key, params }, context, t, choice, language),
  )
}

test.each<[string, CompatibilityNote['params'], string]>([
  ['lumeth.compat.stairs', { child: '' }, "Nika does not sense danger; Sara's home has stairs."],
  [
    'stairs',
    { childName: 'Arad', host: 'Mina', lng: 'fa' },
    "Arad does not sense danger; Mina's home has stairs.",
  ],
  [
    'other_children',
    { count: 2 },
    "Nika is bothered by crowds; there are 2 other children in Sara's home.",
  ],
  ['compat.watch_out', { key: 'allergy' }, 'Nika has a safety note: <watch_out allergy>'],
  [
    'cannot_handle',
    { key: 'meltdowns' },
    'Nika can have meltdowns; Sara has said they cannot handle meltdowns.',
  ],
  [
    'cannot_handle',
    { key: 'cats' },
    "Sara has said they cannot handle “cats”; Nika's profile touches it.",
  ],
  [
    'no_lift',
    { what: '{{host}} $t(care.back)', floor: 2 },
    'About Nika: {{host}} $t(care.back)، 2',
  ],
  ['allergy', {}, 'Nika has an allergy: —.'],
  ['constructor', {}, 'There is a note about Nika.'],
])('the note %s with %j', (key, params, sentence) => {
  expect(said(key, params)).toBe(sentence)
})

test('times in a Persian note have Persian digits', () => {
  expect(said('medication_times', { times: ['08:00', '20:30'] }, 'fa')).toContain('۰۸:۰۰، ۲۰:۳۰')
})
