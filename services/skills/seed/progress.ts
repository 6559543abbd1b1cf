/*
 * Writes invented progress into a ground. `seedNika` lays down one fixed story that touches many
 * kinds of standing, while `seedSteps` works out a different amount of progress from a variant
 * number, the same for the same input. Both write through `historyOf`, which dates entries back
 * from the ground's clock. Accounts and children must exist beforehand, since they are looked up
 * here and not made.
 */
import type { Ground } from '../../ground/ground.ts'
import { createJourneyStore } from '../../journey/store.ts'
import { ELHAM, MARYAM } from '../../testing/people.ts'
import { childRefOf, createSkillsAccess, type Grant, isGranted, type Profile } from '../access.ts'
import { type Actor, createEvents, type SkillsEvent } from '../events.ts'
import { createHomePlan } from '../home-plan.ts'
import { mapOf, type Step } from '../map.ts'
import { ageMonthsOf, DAY_MS } from '../standing.ts'
import { reportTalking } from '../talking.ts'

/** The entries of one child, written in the order of their days. */
function historyOf(ground: Ground, { id }: Profile) {
  const events = createEvents(ground)
  const write = (daysAgo: number, by: Actor, happening: Parameters<typeof events.record>[2]) =>
    void events.record(id, by, happening, ground.clock.now() - daysAgo * DAY_MS)
  return {
    write,
    // Marks this one step, whereas `upTo` below also sets `andBelow`, so a single entry speaks for
    // the lower steps too: one on communication_foundations_5 makes five achieved.
    seen: (daysAgo: number, by: Actor, nodeKey: string) =>
      write(daysAgo, by, { type: 'assessed', nodeKey, finding: 'seen' }),
    upTo: (daysAgo: number, by: Actor, nodeKey: string, finding: SkillsEvent['finding'] = 'seen') =>
      write(daysAgo, by, { type: 'assessed', nodeKey, finding, andBelow: 1 }),
  }
}

/** Who the seeds of growth are about. */
export function nikaAndHerPeople(ground: Ground) {
  const [maryam = '', elham = ''] = [MARYAM, ELHAM].map((one) => ground.accounts.byPhone(one)?.uid)
  const { childOf } = createJourneyStore(ground)
  const [nika = '', arad = ''] = [maryam, elham].map((uid) => childRefOf(childOf(uid)?.id ?? ''))
  return { maryam, elham, nika, arad }
}

/** Nika has a branch of every kind; about Arad nothing was asked yet. */
export function seedNika(ground: Ground): void {
  const access = createSkillsAccess(ground)
  const people = nikaAndHerPeople(ground)
  const maryam: Actor = { uid: people.maryam, role: 'guardian' }
  const elham: Actor = { uid: people.elham, role: 'practitioner' }
  // The returned profile isn't needed; the call is made for its effect, and no entries follow for
  // this child.
  access.profileOf(people.arad)
  const nika = access.profileOf(people.nika)
  access.grant(nika.childRef, people.elham, { level: 'confirm', branches: null })
  const { write, seen, upTo } = historyOf(ground, nika)

  // Eight first answers use up a starting round of eight, so asking with that maximum brings no
  // new first question, only follow-ups.
  for (const nodeKey of [
    'expressive_language_2',
    'receptive_language_3',
    'play_social_participation_3',
    'motor_4',
    'fine_motor_3',
    'eating_mealtime_3',
    'dressing_hygiene_2',
    'sensory_regulation_2',
  ]) {
    write(110, maryam, {
      type: 'triage_answered',
      nodeKey,
      finding: 'seen',
      andBelow: 1,
      detail: 'yes',
    })
  }
  upTo(90, elham, 'communication_foundations_5')
  for (const [branch, count] of Object.entries({
    expressive_language: 3,
    receptive_language: 4,
    motor: 5,
    fine_motor: 4,
  })) {
    // Twelve days lie between the steps of a branch: the first at 78 days ago, the fifth of motor
    // at 30. A sixth would land at 18, later than some of the entries below.
    for (let line = 1; line <= count; line++) seen(90 - line * 12, elham, `${branch}_${line}`)
  }
  write(28, elham, {
    type: 'assessed',
    nodeKey: 'play_social_participation_7',
    finding: 'not_applicable',
  })
  upTo(26, maryam, 'home_community_living_1')
  write(21, elham, { type: 'assessed', nodeKey: 'expressive_language_5', finding: 'emerging' })
  upTo(20, elham, 'fine_motor_5', 'emerging')
  upTo(20, elham, 'play_social_participation_4', 'not_yet')
  write(18, elham, {
    type: 'note_added',
    nodeKey: 'expressive_language_5',
    detail: 'در حباب‌بازی دو بار گفت «باز فوت». با کمی مکث، خودش شروع می‌کند.',
  })
  // A "no" with nothing known below opens the search down this branch. The "sometimes" in the next
  // entry leaves a follow-up waiting instead.
  write(15, maryam, {
    type: 'triage_answered',
    nodeKey: 'pragmatics_conversation_3',
    finding: 'not_yet',
    detail: 'no',
  })
  write(15, maryam, {
    type: 'triage_answered',
    nodeKey: 'cognition_executive_3',
    finding: 'emerging',
    andBelow: 1,
    detail: 'sometimes',
  })
  // These two fall inside the 14 days that the today view calls recent. The second has only the
  // guardian's word, so it stands as reported, above three steps the practitioner confirmed.
  seen(6, maryam, 'eating_mealtime_4')
  seen(4, maryam, 'expressive_language_4')
  reportTalking(ground, nika)

  const homePlan = createHomePlan(ground)
  for (const nodeKey of ['expressive_language_5', 'play_social_participation_4']) {
    homePlan.add(nika.id, nodeKey, 'play')
  }
  const detail = mapOf(ground).step('expressive_language_5').practices[0]?.title
  for (const daysAgo of [3, 1]) {
    write(daysAgo, maryam, { type: 'practice_logged', nodeKey: 'expressive_language_5', detail })
  }
}

/**
 * Takes a child some way along, differently for each variant; every sixth has not begun. The result
 * is the steps that come next on the branches that the practitioner was granted.
 */
export function seedSteps(
  ground: Ground,
  profile: Profile,
  practitioner: { uid: string; grant: Grant },
  variant: number,
): Step[] {
  // Variants 5, 11, 17 and so on leave the child without entries and give no next steps.
  if (variant % 6 === 5) return []
  const { write, upTo } = historyOf(ground, profile)
  const ageMonths = ageMonthsOf(ground, profile)
  const family: Actor = { uid: null, role: 'guardian' }
  const therapist: Actor = { uid: practitioner.uid, role: 'practitioner' }
  // Spreads the variants over 0 to 22 days ago: variant 3 gives 9, variant 7 gives 49 % 23 = 3.
  const daysAgo = (variant * variant) % 23
  const next: Step[] = []
  for (const { key, order, steps } of mapOf(ground).branches) {
    const due = steps.filter(({ kind, fromMonths }) => kind === 'ladder' && fromMonths <= ageMonths)
    // Reaches between three and eight tenths of the way into the due steps. With ten due, order 2
    // and variant 1 the share is 3 + 7 % 6 = 4, so index 4, the fifth step. The index stays below
    // the length unless nothing is due; then `step` is undefined and the branch is skipped.
    const at = Math.floor((due.length * (3 + ((order * 3 + variant) % 6))) / 10)
    const step = due[at]
    if (!step || (order + variant) % 5 === 0) continue
    const granted = isGranted(practitioner.grant, key)
    // Even with a grant to confirm, a third of the sums of order and variant go to the family, so
    // reports and confirmations mix.
    const confirms = granted && practitioner.grant.level === 'confirm' && (order + variant) % 3 > 0
    if (variant % 4 === 2 && order === 2) {
      const answer = { finding: 'emerging', andBelow: 1, detail: 'sometimes' } as const
      write(daysAgo, family, { type: 'triage_answered', nodeKey: step.key, ...answer })
    } else upTo(daysAgo, confirms ? therapist : family, step.key)
    // If the step reached is already the last one due, it is handed back itself, so nothing beyond
    // the child's age is offered.
    if (granted) next.push(due[at + 1] ?? step)
  }
  return next
}
