/*
 * Works out, from a child's recorded events, how far the child has come on each branch of the map.
 * standingOf gathers the age in months, the marks that do not fit this child and the events that
 * count; placeOn then replays those events over one branch's steps and derives the reached step,
 * the next one and the questions still worth asking. The standing is computed anew on each call
 * and not written back. overviewOf flattens one such place into keys, titles and counts.
 */
import type { Ground } from '../ground/ground.ts'
import type { Profile } from './access.ts'
import { type Actor, createEvents, type SkillsEvent, type Status } from './events.ts'
import { type Branch, mapOf, type Step } from './map.ts'

/** The real service hears of a choice in the journey through a queue. */
const CONTEXT_DELAY_MS = 2000
export const DAY_MS = 24 * 60 * 60 * 1000
/**
 * An average month, 365.25 days / 12. Ages can therefore differ from the calendar near a month's
 * turn: 31 days after birth give 1, but 28 days, even across a whole February, still give 0.
 */
const MONTH_MS = 30.4375 * DAY_MS

/**
 * placeOn builds these afresh and changes them in place, so the lists it filters from them share
 * the same objects.
 */
export interface StepState {
  step: Step
  status: Status
  /** Whose word the status rests on. */
  by: Actor['role'] | null
  /**
   * Set only by an event that names this step; a finding passed down from a higher step leaves it
   * null.
   */
  lastEventAt: number | null
  wasAsked: boolean
}

export const isSeen = ({ status }: StepState) => status === 'achieved' || status === 'reported'

export const ageMonthsOf = ({ clock }: Ground, { child }: Profile) =>
  Math.max(0, Math.floor((clock.now() - Date.parse(child.dateOfBirth)) / MONTH_MS))

/**
 * "seen" is no status yet: the role decides. The system, or a role listed in the step's confirm,
 * makes it achieved; another role makes it reported. Other findings stand as they are, whoever
 * gives them.
 */
export function statusAfter(step: Step, finding: Status | 'seen', role: Actor['role']): Status {
  if (finding !== 'seen') return finding
  return role === 'system' || step.confirm.includes(role) ? 'achieved' : 'reported'
}

function contextOf({ db, clock }: Ground, { child }: Profile) {
  const chosen = db.all<{ choiceKey: string }>(
    `SELECT choiceKey FROM profileItems
     WHERE personId = ? AND sectionKey = 'daily_life' AND choiceKey NOT NULL AND effectiveFrom <= ?`,
    child.id,
    new Date(clock.now() - CONTEXT_DELAY_MS).toISOString(),
  )
  // Picks one group and cuts its name off: "schooling_special_school" gives "special_school" for
  // "schooling". The underscore belongs to the prefix, so a longer group name that begins alike
  // does not match.
  const valuesOf = (group: string) =>
    chosen
      .filter(({ choiceKey }) => choiceKey.startsWith(`${group}_`))
      .map(({ choiceKey }) => choiceKey.slice(group.length + 1))
  return {
    schooling: valuesOf('schooling')[0] ?? null,
    communicatesWith: valuesOf('communicates_with'),
    knowsDiagnosis: valuesOf('knows_diagnosis')[0] ?? null,
    schoolSupport: valuesOf('school_support'),
  }
}

/** The marks of the steps that have no place in this child's life. */
function unfitMarks({ schooling, communicatesWith, knowsDiagnosis }: ReturnType<typeof contextOf>) {
  const speaks = communicatesWith.includes('speech')
  // What the family has not answered rules nothing out: null or an empty list leaves its mark in
  // place. The false entries may stay, since they equal no mark. "aids" drops out only when speech
  // is the sole way of communicating.
  return [
    schooling !== null && !/^(mainstream|special)_school$/.test(schooling) && 'school',
    communicatesWith.length > 0 && !speaks && 'speech',
    communicatesWith.length === 1 && speaks && 'aids',
    knowsDiagnosis === 'not_yet' && 'diagnosis',
  ]
}

/**
 * The order matters here: replay the events, then set unfit steps aside, then derive the lists
 * from the final statuses. The events must come oldest first, because a later finding overwrites
 * an earlier one.
 */
function placeOn(branch: Branch, events: SkillsEvent[], ageMonths: number, unfit: unknown[]) {
  const states = branch.steps.map(
    (step): StepState => ({
      step,
      status: step.fromMonths > ageMonths ? 'not_due' : 'unknown',
      by: null,
      lastEventAt: null,
      wasAsked: false,
    }),
  )
  const own: SkillsEvent[] = []

  for (const event of events) {
    const state = states.find(({ step }) => step.key === event.nodeKey)
    if (!state) continue
    own.push(event)
    const find = (one: StepState, finding: Status | 'seen') => {
      // A guardian's "seen" must not lower a confirmed step from achieved to reported. Other
      // findings of a guardian, such as "not_yet", still replace it.
      if (finding === 'seen' && one.status === 'achieved' && event.actorRole === 'guardian') return
      one.status = statusAfter(one.step, finding, event.actorRole)
      one.by = event.actorRole
    }
    state.lastEventAt = event.at
    state.wasAsked ||= event.type.endsWith('_answered')
    if (event.finding) find(state, event.finding)
    // With andBelow, the steps before this one count as seen too, but only ladder steps that are
    // still unknown. An earlier explicit answer such as "not_yet" holds, and so does not_due.
    for (const below of event.andBelow ? states.slice(0, states.indexOf(state)) : []) {
      if (below.status === 'unknown' && below.step.kind === 'ladder') find(below, 'seen')
    }
  }
  // Done after the replay, so that an unfit step ends as not_applicable even if events have given
  // it a finding.
  for (const state of states) {
    if (state.step.marks.some((mark) => unfit.includes(mark))) state.status = 'not_applicable'
  }

  const ladder = states.filter(
    ({ step, status }) => step.kind === 'ladder' && status !== 'not_applicable',
  )
  const due = ladder.filter(({ step }) => step.fromMonths <= ageMonths)
  const started = ladder.some(({ by }) => by !== null)
  const reached = ladder.findLast(isSeen)
  const above = ladder.slice(reached ? ladder.indexOf(reached) + 1 : 0)
  const hasFooting = reached !== undefined || ladder.some(({ status }) => status === 'emerging')
  // Example: on the ladder A, B, C, D with "not_yet" on C and nothing seen or emerging, this is 2,
  // and toSearch takes A and B as far as they are unknown and unasked. Without a "not_yet" it is
  // -1, which becomes 0 and leaves nothing to search.
  const tooHigh = ladder.findIndex(({ status }) => status === 'not_yet')
  const lastAnswer = own.findLast(({ finding }) => finding !== null)
  const doubted =
    lastAnswer?.type === 'triage_answered' &&
    lastAnswer.detail === 'sometimes' &&
    !own.some(({ type, seq }) => type === 'follow_up_answered' && seq > lastAnswer.seq)

  return {
    branch,
    states,
    ladder,
    due,
    events: own,
    started,
    reached,
    next: started ? above.find(({ status }) => status !== 'not_due') : undefined,
    /** After a "not yet", the search goes down these steps until the child does one. */
    toSearch: ladder
      .slice(0, hasFooting ? 0 : Math.max(tooHigh, 0))
      .filter(({ status, wasAsked }) => status === 'unknown' && !wasAsked),
    /** A "sometimes" among the starting questions asks for one more question on that step. */
    toFollowUp: doubted ? ladder.find(({ step }) => step.key === lastAnswer.nodeKey) : undefined,
  }
}

export type Place = ReturnType<typeof placeOn>

/** Where a child stands on each branch, worked out from the entries that were not taken back. */
export function standingOf(ground: Ground, profile: Profile, asOf = Number.POSITIVE_INFINITY) {
  const ageMonths = ageMonthsOf(ground, profile)
  const context = contextOf(ground, profile)
  const unfit = unfitMarks(context)
  // asOf cuts off events alone; age and context are read at the clock's present. The default,
  // infinity, lets events of any time through.
  const events = createEvents(ground)
    .of(profile.id)
    .filter(({ retracted, at }) => !retracted && at <= asOf)
  const places = mapOf(ground).branches.map((branch) => placeOn(branch, events, ageMonths, unfit))
  const stateOf = (nodeKey: string) =>
    places.flatMap(({ states }) => states).find(({ step }) => step.key === nodeKey)
  return { ageMonths, context, events, places, stateOf }
}

export function overviewOf({ branch, states, ladder, due, ...place }: Place) {
  const { started, reached, next, toSearch } = place
  const counts: Partial<Record<Status, number>> = {}
  // The ladder has already lost its not_applicable steps, so they are added from all states. The
  // counts can thus exceed stepCount: 5 ladder steps and 2 set aside add up to 7, while stepCount
  // is 5.
  for (const { status } of [...ladder, ...states.filter((s) => s.status === 'not_applicable')]) {
    counts[status] = (counts[status] ?? 0) + 1
  }
  return {
    branch: branch.key,
    title: branch.title,
    order: branch.order,
    currentNode: (next ?? reached)?.step.key ?? null,
    reachedNode: reached?.step.key ?? null,
    reachedTitle: reached?.step.title ?? null,
    nextNode: next?.step.key ?? null,
    nextTitle: next?.step.title ?? null,
    expectedNode: due.at(-1)?.step.key ?? null,
    started,
    searching: toSearch.length > 0,
    counts,
    stepCount: ladder.length,
  }
}
