/*
 * Checks the rules behind the growth screens: rights, tabs, the grouping and state of branches,
 * counts of confirmations, wording, positions in a lane and what follows a task. Most cases are
 * tables whose rows change a few fields of a shared base record, and the normalisers fill in the
 * rest. Wording is tested by rendering, since the texts come from a hook that reads the persona
 * from context. The practitioner's texts are imported for their side effect.
 */
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { afterEach, expect, test, vi } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import { normaliseNode, normaliseOverview, normaliseState } from '../api/normalise.ts'
import type { BranchOverview } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import {
  allStepsNotDue,
  confirmationCounts,
  groupBranches,
  isBranchAllSeen,
  isBranchClosed,
  isUnaskedBranch,
} from './branches.ts'
import { useGrowthText } from './growth-text.ts'
import {
  familyPersona,
  GrowthPermissions,
  type GrowthPersona,
  type PractitionerPersona,
} from './permissions.ts'
import { GrowthPersonaContext } from './persona.ts'
import { growthSearchParams, growthTabOf } from './query.ts'
import { branchSentence, branchSummaryLine } from './sentences.ts'
import { careTaskFollowUp } from './side-reads.ts'
import { lanePoint } from './status.ts'
import '../practitioner-texts.ts'

// Gives `skillsApi.node` back its own implementation after the cases that spy on it.
afterEach(() => vi.restoreAllMocks())

/**
 * The cases below rest on the defaults filled in here: not started, not searching, `nextNode` null
 * and `notDue` 0.
 */
const [motor] = normaliseOverview({ branches: [{ branch: 'motor' }] }).branches
const branchWith = (fields: Partial<BranchOverview>) => ({ ...motor, ...fields }) as BranchOverview

const therapist: PractitionerPersona = {
  persona: 'practitioner',
  level: 'confirm',
  branches: ['motor'],
  childRef: 'journey:p1',
  mine: new Set(),
  onAccessLost() {},
}

/**
 * Names come in the order of the object's fields, so the expected strings must keep that order.
 * With no flag set the result is an empty string.
 */
const thoseTrue = (flags: object) =>
  Object.entries(flags)
    .flatMap(([name, on]) => (on ? name : []))
    .join(' ')

// With `branches: null` every branch is granted, yet "confirm" is missing there because a guardian
// confirms that step. Without a `childRef` nothing can be assigned, and an unknown level such as
// "owner" leaves only notes.
test.each<[Partial<PractitionerPersona>, 'guardian' | 'practitioner', string]>([
  [{}, 'practitioner', 'confirm ask assign note'],
  [{ branches: null }, 'guardian', 'ask assign note'],
  [{ branches: ['fine_motor'] }, 'practitioner', ''],
  [{ level: 'log' }, 'practitioner', 'assign note'],
  [{ level: 'log', childRef: null }, 'practitioner', 'note'],
  [{ level: 'owner' }, 'practitioner', 'note'],
])('a practitioner with %j, on a step that a %s confirms, may: %s', (access, role, rights) => {
  expect(thoseTrue(GrowthPermissions({ ...therapist, ...access }, 'motor', [role]))).toBe(rights)
})

// A branch screen or a question needs a branch and otherwise falls back to the map. An unknown tab
// shows today, even with a branch given.
test.each([
  ['path', 'motor', 'branch'],
  ['branch', null, 'map'],
  ['ask', null, 'map'],
  ['ask', 'motor', 'ask'],
  ['settings', 'motor', 'today'],
])('the tab %s with the branch %s shows %s', (tab, branch, screen) => {
  expect(growthTabOf(tab, branch)).toBe(screen)
})

test('a query names neither today nor "path"', () => {
  // `tab` is left out for today, because `growthTabOf` reads a missing tab as today.
  expect(growthSearchParams('today', 'b', 'n')).toEqual({ view: 'growth', branch: 'b', node: 'n' })
  expect(growthSearchParams('path')).toEqual({ view: 'growth', tab: 'map' })
})

test('the map keeps the given order in a group, and an unknown branch last', () => {
  // "fine_motor" stays ahead of "motor" as given, although the group's own list has them the other
  // way round. Groups without a branch are left out.
  const groups = groupBranches(['music', 'fine_motor', 'motor'].map((branch) => ({ branch })))
  expect(groups).toEqual([
    { key: 'body', branches: [{ branch: 'fine_motor' }, { branch: 'motor' }] },
    { key: 'growingUp', branches: [{ branch: 'music' }] },
  ])
})

// With 4 of 5 steps not due, one can be asked about; with 5 of 5, none can. Zero steps are not
// "later", although 0 >= 0. Seen 4 and achieved 3 leaves one step unconfirmed, so not all is seen;
// `notDue: 2` prevents only "closed".
test.each<[Partial<BranchOverview>, string]>([
  [{ stepCount: 0 }, ''],
  [{ stepCount: 5, notDue: 4 }, 'unasked'],
  [{ stepCount: 5, notDue: 5 }, 'later'],
  [{ started: true, achieved: 3, seen: 4 }, ''],
  [{ started: true, achieved: 4, seen: 4, searching: true }, ''],
  [{ started: true, achieved: 4, seen: 4, nextNode: 'n' }, ''],
  [{ started: true, achieved: 4, seen: 4, notDue: 2 }, 'allSeen'],
  [{ started: true, achieved: 4, seen: 4 }, 'allSeen closed'],
])('a branch with %j is: %s', (fields, kinds) => {
  const branch = branchWith(fields)
  expect(
    thoseTrue({
      unasked: isUnaskedBranch(branch),
      later: allStepsNotDue(branch),
      allSeen: isBranchAllSeen(branch),
      closed: isBranchClosed(branch),
    }),
  ).toBe(kinds)
})

test('confirmed steps are counted by who confirmed them, on their own branch', () => {
  const step = { branch: 'motor', status: 'achieved', confirmedRole: 'practitioner' }
  // In order: n0 is in `mine`, n1 is another practitioner's, n2 and n3 are the family's, n4 has no
  // role and is "other". n5 is not achieved and n6 is on another branch, so neither counts. That
  // makes 1 + 1 + 2 + 1 = 5.
  const others = [
    {},
    {},
    { confirmedRole: 'self' },
    { confirmedRole: 'guardian' },
    { confirmedRole: null },
    { status: 'reported' },
    { branch: 'fine_motor' },
  ]
  const { nodes } = normaliseState({
    nodes: others.map((fields, index) => ({ ...step, ...fields, key: `n${index}` })),
  })
  const branch = branchWith({ achieved: 5 })
  // n2 is in the set too but still counts for the family: `mine` only divides the steps that a
  // practitioner confirmed.
  expect(confirmationCounts(nodes, branch, new Set(['n0', 'n2']))).toEqual({
    mine: 1,
    practitioner: 1,
    family: 2,
    other: 1,
  })
  // Without nodes nobody's role is known, so all 5 achieved steps go to `other`.
  expect(confirmationCounts(null, branch)).toEqual({
    mine: 0,
    practitioner: 0,
    family: 0,
    other: 5,
  })
})

type Write = (text: ReturnType<typeof useGrowthText>) => string | null
/**
 * A hook may only run inside a component, so this one exists to call it and render the text. The
 * markup escapes characters such as apostrophes, which expected texts would have to allow for.
 */
const Line = ({ write }: { write: Write }) => write(useGrowthText())
const readBy = (value: GrowthPersona, write: Write) =>
  renderToStaticMarkup(
    createElement(GrowthPersonaContext, { value }, createElement(Line, { write })),
  )

test('a branch is told in the words of whoever looks at it', () => {
  // Seen 6 less achieved 5 gives the 1 that waits to be confirmed.
  const branch = branchWith({ achieved: 5, seen: 6 })
  const counts = { mine: 0, practitioner: 2, family: 0, other: 0 }
  const line = (persona: GrowthPersona) =>
    readBy(persona, ({ t, digits }) => branchSummaryLine(t, digits, branch, counts))
  // The language is shared by the whole module, so it is set before each group of lines is
  // rendered.
  setLanguage('en')
  expect(line(familyPersona)).toBe(
    'Does 5 steps, a therapist confirmed 2, you saw 1, waiting to be confirmed',
  )
  expect(line(therapist)).toBe(
    'Does 5 steps, a therapist confirmed 2, the family saw 1, waiting to be confirmed',
  )
  expect(
    readBy(therapist, ({ t, digits }) =>
      branchSentence(t, digits, 'Nika', branch, counts, 'not_yet'),
    ),
  ).toMatch(
    /^Nika .*5.*\. The family said this step is not there yet\. .*2.*\. The family has seen 1/,
  )
  setLanguage('fa')
  // Checks the Persian digits and the order of the three numbers, and leaves the words free.
  expect(line(familyPersona)).toMatch(/۵.*، .*۲.*، .*۱/)
})

// Reading from the right mirrors the lane: the second of two steps moves from 323 to 12.
test.each([
  [0, 1, false, 12],
  [1, 2, false, 323],
  [1, 2, true, 12],
  [0, 8, true, 323],
])('step %i of %i, from the right: %s, stands at %i', (index, count, rightToLeft, x) => {
  expect(lanePoint(index, count, rightToLeft).x).toBe(x)
})

// The family is asked only about a step not yet achieved that a guardian can confirm. Where a
// practitioner confirms, the therapist is named unless the assigner is gone.
test.each([
  ['emerging', 'guardian', true, { kind: 'ask', step: 'Threads beads', nodeKey: 'n' }],
  ['achieved', 'guardian', false, { kind: 'saved' }],
  ['emerging', 'practitioner', false, { kind: 'therapist' }],
  ['emerging', 'practitioner', true, { kind: 'saved' }],
  ['emerging', 'unreadable', false, { kind: 'saved' }],
] as const)(
  'after a task on a step that is %s, confirmed by %s, assigner gone: %s',
  async (status, role, isGone, followUp) => {
    vi.spyOn(skillsApi, 'node').mockImplementation(async (key) => {
      // A failed read of the step must end in the plain "saved", not in a rejection.
      if (role === 'unreadable') throw new Error('no answer')
      return normaliseNode({ confirm: [role] }, key)
    })
    // The two titles differ on purpose: the question must name the step, "Threads beads", and not
    // the task.
    const task = { nodeKey: 'n', title: 'Five beads' }
    expect(await careTaskFollowUp(task, { status, title: 'Threads beads' }, isGone)).toEqual(
      followUp,
    )
  },
)
