import { expect, test } from 'vitest'
import type { PlanPractice } from '../api/records.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { homePlanOf, orderCareTasks } from './rules.ts'

const task = (id: string, own: Partial<CarePlanItem> = {}) =>
  ({ id, status: 'open', dueAt: null, completion: null, toolId: null, ...own }) as CarePlanItem
const done = (id: string, at: string | null, own: Partial<CarePlanItem> = {}) =>
  task(id, { status: 'done', completion: at ? { at, note: null } : null, ...own })
const pick = (id: string, own: Partial<PlanPractice> = {}) =>
  ({ id, nodeKey: 'n', practiceKey: null, toolId: null, doneToday: false, ...own }) as PlanPractice
const ids = (all: { id: string }[]) => all.map(({ id }) => id).join(' ')
const NONE = new Set<string>()

test('what is due comes first, and a task completed here keeps its place', () => {
  const tasks = [
    done('undated', null),
    task('whenever'),
    done('old', '2026-01-01T00:00:00Z'),
    task('later', { dueAt: '2026-03-02T00:00:00Z', status: 'assigner_paused' }),
    done('here', '2026-02-02T00:00:00Z', { dueAt: '2026-03-01T23:00:00Z' }),
    task('alsoWhenever', { status: 'assigner_disconnected' }),
    task('soon', { dueAt: '2026-03-02T01:00:00+03:30' }),
    done('new', '2026-02-01T00:00:00Z'),
  ]
  expect(ids(orderCareTasks(tasks, new Set(['here'])))).toBe(
    'soon here later whenever alsoWhenever new old undated',
  )
})

test.each([
  ['open', task('t', { toolId: 'n.play' }), NONE, 'other'],
  ['completed here', done('t', null, { toolId: 'n.play' }), new Set(['t']), 'other'],
  ['done before', done('t', null, { toolId: 'n.play' }), NONE, 'twin other'],
  ['made from no tool', task('t'), NONE, 'twin other'],
])('beside a task that is %s', (_, given, completedHere, shown) => {
  const practices = [pick('twin', { practiceKey: 'play' }), pick('other')]
  expect(ids(homePlanOf([given], practices, completedHere, false).shownPicks)).toBe(shown)
})

test('a practice that both parents have added is shown once', () => {
  const practices = ['one', 'two'].map((id) => pick(id, { practiceKey: 'play' }))
  const plan = homePlanOf([], [...practices, pick('own'), pick('own too')], NONE, false)
  expect([ids(plan.shownPicks), plan.total]).toEqual(['one own own too', 3])
})

test('today shows two of each, and counts all', () => {
  const tasks = [done('x', null), task('a'), task('b'), task('c')]
  const plan = homePlanOf(tasks, [pick('p'), pick('q'), pick('r')], NONE, true)
  expect([ids(plan.shownTasks), ids(plan.shownPicks), plan.total]).toEqual(['a b', 'p q', 7])
  expect(homePlanOf([done('x', null)], [], NONE, true).isCut).toBe(true)
  expect(homePlanOf([task('a')], [pick('p'), pick('q')], NONE, true).isCut).toBe(false)
})

test('a task in use stays on today when it is done elsewhere, or others come before it', () => {
  const shown = (used: CarePlanItem) =>
    ids(homePlanOf([task('a'), task('b'), task('c'), used], [], NONE, true, 'used').shownTasks)
  expect([shown(done('used', null)), shown(task('used'))]).toEqual(['a b used', 'a b used'])
})

test('the filled button is that of the first open task, else of the first pick still to do', () => {
  const picks = [pick('p', { doneToday: true }), pick('q')]
  const primary = (completed: string[]) =>
    homePlanOf([task('a'), task('b')], picks, new Set(completed), true).primary?.id
  expect([primary([]), primary(['a']), primary(['a', 'b'])]).toEqual(['a', 'b', 'q'])
})
