import { expect, test } from 'vitest'
import type { MapNode, NodeStatus } from '../api/records.ts'
import { familyPersona, type GrowthPersona } from '../growth/permissions.ts'
import {
  confirmedByKind,
  dayOfEntry,
  practiceChoice,
  rewordFamilySeen,
  stepOffers,
} from './rules.ts'

const practice = (key: string) =>
  ({ key, title: key, setting: key === 'x' ? 'clinic' : 'home', how: '', dose: null }) as const

const node: MapNode = {
  key: 'motor_1',
  label: '',
  branch: 'motor',
  title: '',
  concept: '',
  practices: [...'xabcde'].map(practice),
  confirm: ['practitioner'],
  tools: [{ id: 'motor_1.a', type: 'practice', title: '', body: null }],
}

test.each([
  { inPlan: [], picked: null, selected: 'a', shown: 'abc', hidden: 2 },
  { inPlan: [null, 'x', 'd'], picked: null, selected: 'd', shown: 'abcde', hidden: 0 },
  { inPlan: ['d'], picked: 'b', selected: 'b', shown: 'abc', hidden: 2 },
])('with $inPlan in the plan and $picked picked, $selected is selected of $shown', (row) => {
  const entries = row.inPlan.map((practiceKey) => ({ practiceKey }))
  const { selected, shown, hidden } = practiceChoice(node, entries, row.picked, false)
  const keys = shown.map(({ key }) => key).join('')
  expect([selected?.key, keys, hidden]).toEqual([row.selected, row.shown, row.hidden])
})

const personaOf = (level: string): GrowthPersona =>
  level === 'family'
    ? familyPersona
    : {
        persona: 'practitioner',
        level,
        branches: null,
        mine: new Set(),
        childRef: 'journey:p1',
        onAccessLost() {},
      }

test.each<[string, NodeStatus, Partial<MapNode>, string]>([
  ['family', 'emerging', {}, 'reportSeen plan'],
  ['family', 'emerging', { practices: [practice('x')] }, 'reportSeen'],
  ['family', 'reported', {}, 'plan'],
  ['family', 'not_due', {}, ''],
  ['family', 'not_applicable', {}, ''],
  ['confirm', 'reported', {}, 'confirm assign note'],
  ['confirm', 'achieved', { tools: [] }, 'note'],
  ['confirm', 'not_due', {}, 'assign note'],
  ['confirm', 'not_applicable', {}, 'note'],
  ['log', 'reported', {}, 'assign note isBeyondLevel'],
  ['read', 'reported', { confirm: ['guardian'] }, 'note'],
])('%s, on a step that is %s with %j, is offered "%s"', (who, status, part, expected) => {
  const offers = stepOffers(personaOf(who), 'motor', { ...node, ...part }, status, false)
  const offered = Object.entries(offers).flatMap(([name, is]) => (is ? name : []))
  expect(offered.join(' ')).toBe(expected)
})

test.each([
  ['guardian', 'achieved', 'other', 'you'],
  ['practitioner', null, 'own', 'you'],
  ['practitioner', null, 'other', 'practitioner'],
  ['self', null, 'own', 'family'],
  [null, null, 'own', 'any'],
] as const)('confirmed by %s, answered %s, %s step: %s', (confirmedRole, override, key, kind) => {
  expect(confirmedByKind({ key, confirmedRole }, override, new Set(['own']))).toBe(kind)
})

test('only the ending that says "you have seen" is reworded', () => {
  const seen = 'راه می‌رود: شما دیده\u200cاید.'
  expect(rewordFamilySeen(seen, 'seen.')).toBe('راه می‌رود: seen.')
  expect(rewordFamilySeen(`${seen} بله`, 'seen.')).toBe(`${seen} بله`)
})

test.each([
  ['2026-03-05T00:10', /^Today$/],
  ['2026-03-04T23:50', /March/],
  ['2025-03-05T12:00', /March/],
  ['', /^$/],
])('an entry of "%s" is dated %s on 5 March 2026', (at, day) => {
  expect(dayOfEntry(at, 'en', 'Today', new Date(2026, 2, 5, 12).getTime())).toMatch(day)
})
