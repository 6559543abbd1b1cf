/*
 * Turns raw answers of the skills service, typed as unknown, into records with fixed fields. An
 * outer function opens the answer with fieldsOf or unwrapped and hands its lists to a reader for
 * one entry, often through entriesOf, which drops entries that lack a needed text. A missing or
 * odd value becomes null, an empty text, zero or a named default. The functions share no state and
 * can be called in any order. The types in records.ts are the return types of these functions, so
 * a field or literal changed here changes them too.
 */
import {
  convertedTextOf,
  type Fields,
  fieldsOf,
  flagOf,
  listOf,
  nonEmptyTextOrNull,
  numberOf,
  numberOrNull,
  oneOf,
  textOf,
  textsOf,
} from '#lib/readers.ts'

/**
 * Stands in for the limit of a question that names none; a whole step falls back to the limit that
 * its caller asked for.
 */
export const defaultTriageMax = 8

/** "reported": the family has seen it, and it waits to be confirmed; "achieved": it is confirmed. */
const NODE_STATUSES = [
  'not_due',
  'unknown',
  'not_yet',
  'emerging',
  'reported',
  'achieved',
  'lost',
  'not_applicable',
] as const

/**
 * Read with two fallbacks: a listed profile without a known role counts as the guardian's, a
 * timeline entry without one as the system's.
 */
const ROLES = ['guardian', 'self', 'practitioner', 'reporter'] as const

/** The entries of a list that have a text in each of the `required` fields. */
function entriesOf<Entry>(raw: unknown, required: string[], read: (fields: Fields) => Entry) {
  // An entry answered with null leaves the list, so one broken record does not cost the others.
  // With an empty `required`, every() is true and each entry is read.
  return listOf(raw, (entry) => {
    const fields = fieldsOf(entry)
    return required.every((name) => textOf(fields[name])) ? read(fields) : null
  })
}

/** A list comes bare, or in a record under one of these names. */
const unwrapped = (raw: unknown, ...names: string[]) =>
  [raw, ...names.map((name) => fieldsOf(raw)[name])].find(Array.isArray)

/**
 * Falls back on nothing itself: both records must have gone through numberOf first, or a missing
 * order would make the difference NaN and the sorting arbitrary.
 */
const byOrder = (one: { order: number }, other: { order: number }) => one.order - other.order
/**
 * A status that this list does not have yet, such as "new", is read as "unknown", so the step
 * stays visible.
 */
const nodeStatusOf = (raw: unknown) => oneOf(NODE_STATUSES, raw, 'unknown')
/**
 * The wording for the family wins; an empty one gives way to the general summary. An answer with
 * only the summary "Noted" therefore has "Noted" in both places.
 */
const familySummaryOf = (fields: Fields) => textOf(fields.familySummary) || textOf(fields.summary)

export function normaliseProfile(raw: unknown) {
  const fields = fieldsOf(raw)
  return {
    id: textOf(fields.id),
    displayName: textOf(fields.displayName),
    /** The child's reference: "journey:" and the person's id. */
    subjectRef: nonEmptyTextOrNull(fields.subjectRef),
    ageMonths: numberOrNull(fields.ageMonths),
  }
}

/**
 * The access fields lie beside the profile's own in the answer and are gathered under `access`
 * here. An empty list of branches stays an empty list and must not turn into null, which would
 * open every branch.
 */
const listedProfileOf = (fields: Fields) => ({
  ...normaliseProfile(fields),
  access: {
    role: oneOf(ROLES, fields.myRole, 'guardian'),
    /** "owner"; for a practitioner "confirm", "log" or "read". */
    level: textOf(fields.myLevel) || 'owner',
    /** Null means every branch. */
    branches: Array.isArray(fields.myBranches) ? textsOf(fields.myBranches) : null,
  },
})

/** Null for an answer without a list: read as an empty one, it would say that every access has ended. */
export function normaliseProfiles(raw: unknown) {
  const list = unwrapped(raw, 'items')
  return list ? entriesOf(list, ['id'], listedProfileOf) : null
}

/**
 * Null when nothing was filled in. Both texts and lists have a length, so one test covers them: an
 * empty schooling and a schoolSupport of [1] leave null and [], and the whole context becomes
 * null.
 */
function contextOf(fields: Fields) {
  const context = {
    schooling: nonEmptyTextOrNull(fields.schooling),
    communicatesWith: textsOf(fields.communicatesWith),
    knowsDiagnosis: nonEmptyTextOrNull(fields.knowsDiagnosis),
    schoolSupport: textsOf(fields.schoolSupport),
  }
  return Object.values(context).some((value) => value?.length) ? context : null
}

/**
 * A `started` that is sent as a boolean wins, even against a next step: false with nextNode "x"
 * stays false. Only without it does the next step decide. With two steps achieved and one
 * reported, `achieved` is 2 and `seen` is 3.
 */
function branchOverviewOf(fields: Fields) {
  const counts = fieldsOf(fields.counts)
  const nextNode = nonEmptyTextOrNull(fields.nextNode)
  return {
    branch: textOf(fields.branch),
    title: textOf(fields.title),
    order: numberOf(fields.order),
    currentNode: nonEmptyTextOrNull(fields.currentNode),
    reachedNode: nonEmptyTextOrNull(fields.reachedNode),
    reachedTitle: nonEmptyTextOrNull(fields.reachedTitle),
    nextNode,
    nextTitle: nonEmptyTextOrNull(fields.nextTitle),
    /** The step that is usual at the child's age. */
    expectedNode: nonEmptyTextOrNull(fields.expectedNode),
    started: typeof fields.started === 'boolean' ? fields.started : nextNode !== null,
    /** The child's place is not known yet, and questions are open. */
    searching: flagOf(fields.searching),
    achieved: numberOf(counts.achieved),
    /** The steps that are confirmed or only reported. */
    seen: numberOf(counts.achieved) + numberOf(counts.reported),
    notDue: numberOf(counts.not_due),
    notApplicable: numberOf(counts.not_applicable),
    stepCount: numberOf(fields.stepCount),
  }
}

export function normaliseOverview(raw: unknown) {
  const fields = fieldsOf(raw)
  return {
    ...listedProfileOf(fields),
    context: contextOf(fieldsOf(fields.context)),
    branches: entriesOf(fields.branches, ['branch'], branchOverviewOf).sort(byOrder),
  }
}

/**
 * An age range needs both ends, so { fromMonths: 0 } alone gives null. The ends are compared with
 * null because 0 months is a real start that a plain truth test would lose.
 */
function nodeStateOf(fields: Fields) {
  const age = fieldsOf(fields.typicalAge)
  const fromMonths = numberOrNull(age.fromMonths)
  const toMonths = numberOrNull(age.toMonths)
  return {
    key: textOf(fields.key),
    label: textOf(fields.label),
    branch: textOf(fields.branch),
    title: textOf(fields.title),
    /** The step's place on the branch's ladder. */
    sequence: numberOf(fields.sequence),
    kind: oneOf(['gate', 'profile'], fields.kind, 'ladder'),
    status: nodeStatusOf(fields.status),
    confirmedRole: nonEmptyTextOrNull(fields.confirmedRole),
    reportedBy: listOf(fields.reportedBy, convertedTextOf),
    lastEventAt: nonEmptyTextOrNull(fields.lastEventAt),
    typicalAge: fromMonths !== null && toMonths !== null ? { fromMonths, toMonths } : null,
  }
}

export function normaliseState(raw: unknown) {
  const { asOf, nodes } = fieldsOf(raw)
  return { asOf: nonEmptyTextOrNull(asOf), nodes: entriesOf(nodes, ['key'], nodeStateOf) }
}

/** A practice that the family chose for its home plan. */
export function normalisePlanPractice(raw: unknown) {
  const fields = fieldsOf(raw)
  return {
    id: textOf(fields.id),
    nodeKey: textOf(fields.nodeKey),
    nodeLabel: textOf(fields.nodeLabel),
    nodeTitle: textOf(fields.nodeTitle),
    branchKey: textOf(fields.branchKey),
    title: textOf(fields.title),
    practiceKey: nonEmptyTextOrNull(fields.practiceKey),
    toolId: nonEmptyTextOrNull(fields.toolId),
    how: nonEmptyTextOrNull(fields.how),
    lastDoneAt: nonEmptyTextOrNull(fields.lastDoneAt),
    familySummary: nonEmptyTextOrNull(fields.familySummary),
    setting: oneOf(['clinic', 'school', 'app', 'other'], fields.setting, 'home'),
    timesPerWeek: numberOrNull(fields.timesPerWeek),
    doneThisWeek: numberOf(fields.doneThisWeek),
    doneToday: flagOf(fields.doneToday),
  }
}

/**
 * Without a list this gives an empty plan, unlike normaliseProfiles, which keeps the two cases
 * apart. An entry needs its id and its step, so { id: "b" } is dropped.
 */
export const normalisePlan = (raw: unknown) =>
  entriesOf(unwrapped(raw, 'items', 'plan'), ['id', 'nodeKey'], normalisePlanPractice)

/**
 * The practices go through normalisePlan and so have the same shape, and the same rules for being
 * dropped, as those of the plan itself.
 */
export function normaliseToday(raw: unknown) {
  const { practices, nextSteps, recentlyAchieved } = fieldsOf(raw)
  const aboutStep = (fields: Fields) => ({
    nodeKey: textOf(fields.nodeKey),
    nodeTitle: textOf(fields.nodeTitle),
    familySummary: textOf(fields.familySummary),
  })
  return {
    practices: normalisePlan(practices),
    nextSteps: entriesOf(nextSteps, ['branchKey', 'nodeKey'], (fields) => ({
      ...aboutStep(fields),
      branchKey: textOf(fields.branchKey),
      branchTitle: textOf(fields.branchTitle),
      status: nodeStatusOf(fields.status),
    })),
    recentlyAchieved: entriesOf(recentlyAchieved, ['nodeKey'], (fields) => ({
      ...aboutStep(fields),
      at: textOf(fields.at),
    })),
  }
}

/**
 * The key that was asked for fills in when the answer omits its own. normaliseMap passes none,
 * since entriesOf has already dropped branches without a key.
 */
export function normaliseBranchInfo(raw: unknown, askedKey = '') {
  const { key, title, summary } = fieldsOf(raw)
  return { key: textOf(key) || askedKey, title: textOf(title), summary: textOf(summary) }
}

export const normaliseMap = (raw: unknown) =>
  entriesOf(fieldsOf(raw).branches, ['key'], (fields) => ({
    ...normaliseBranchInfo(fields),
    order: numberOf(fields.order),
    nodeCount: numberOf(fields.nodeCount),
  })).sort(byOrder)

const nodePracticeOf = (fields: Fields) => ({
  key: textOf(fields.key),
  title: textOf(fields.title),
  setting: oneOf(['clinic', 'both'], fields.setting, 'home'),
  how: textOf(fields.how),
  dose: nonEmptyTextOrNull(fields.dose),
})

/**
 * Here oneOf has no fallback: a tool of an unknown type, such as "game", is dropped, as is one
 * without id or title.
 */
function toolOf(raw: unknown) {
  const fields = fieldsOf(raw)
  const id = textOf(fields.id)
  const title = textOf(fields.title)
  const type = oneOf(['practice', 'printable', 'evidence'], fields.type)
  return id && title && type ? { id, type, title, body: nonEmptyTextOrNull(fields.body) } : null
}

/**
 * The suffix is cut off before the comparison, so "guardian_with_ai_check" counts as "guardian". A
 * role outside the three is dropped.
 */
const confirmRoleOf = (raw: unknown) =>
  oneOf(['guardian', 'practitioner', 'self'], textOf(raw).replace(/_with_ai_check$/, ''))

/**
 * Any list of tools that was sent is used, even an empty one; only without a list are tools made
 * from the practices. Their ids, such as "n.a" for practice "a" of step "n", must keep the form
 * that practiceToolId builds in records.ts, or a practice and a task made from the same tool no
 * longer match. The Set is needed because cutting the suffix can yield the same role twice.
 */
export function normaliseNode(raw: unknown, askedKey: string) {
  const fields = fieldsOf(raw)
  const key = textOf(fields.key) || askedKey
  const practices = entriesOf(fields.practices, ['key'], nodePracticeOf)
  return {
    key,
    label: textOf(fields.label),
    branch: textOf(fields.branch),
    title: textOf(fields.title),
    concept: textOf(fields.concept),
    practices,
    /** Who may confirm the step. */
    confirm: [...new Set(listOf(fields.confirm, confirmRoleOf))],
    tools: Array.isArray(fields.tools)
      ? listOf(fields.tools, toolOf)
      : practices.map((practice) => ({
          id: `${key}.${practice.key}`,
          type: 'practice' as const,
          title: practice.title,
          body: practice.how || null,
        })),
  }
}

/**
 * A question without step, text or index cannot be answered and becomes null. The index is
 * compared with null because 0 is the first question; the text "0" is not taken for a number.
 */
function questionOf(raw: unknown) {
  const fields = fieldsOf(raw)
  const nodeKey = textOf(fields.nodeKey)
  const text = textOf(fields.text)
  const questionIndex = numberOrNull(fields.questionIndex)
  if (!nodeKey || !text || questionIndex === null) return null
  return {
    branch: textOf(fields.branch) || textOf(fields.branchKey),
    branchTitle: textOf(fields.branchTitle),
    nodeKey,
    text,
    questionIndex,
    /** For whom the question is written. */
    asker: oneOf(['self', 'therapist'], fields.asker, 'parent'),
    /** What "yes" means. */
    achievedWhen: textOf(fields.achievedWhen),
    /** What "sometimes" means. */
    emergingWhen: nonEmptyTextOrNull(fields.emergingWhen),
    position: numberOrNull(fields.position) ?? 1,
    max: numberOrNull(fields.max) ?? defaultTriageMax,
    /** One more question on the same step. */
    followUp: flagOf(fields.followUp),
  }
}

/** A branch's own question tells how many were asked and how many may follow, not its place. */
export function normaliseBaselineQuestion(raw: unknown) {
  const question = questionOf(raw)
  if (!question) return null
  const asked = numberOf(fieldsOf(raw).asked)
  // At least 1, because the question at hand is itself still to be answered. With 3 asked and 0
  // remaining, position and max are both 4; without the lower bound, max would be 3 and lie behind
  // the position. With none asked and 5 remaining, they are 1 and 5.
  const remaining = Math.max(1, numberOf(fieldsOf(raw).remainingMax))
  return { ...question, position: asked + 1, max: asked + remaining, followUp: false }
}

/**
 * The step and its question keep separate limits: asked with 5 and answered without any, the step
 * has 5 and the question the default of 8.
 */
export function normaliseTriageStep(raw: unknown, askedMax: number) {
  const fields = fieldsOf(raw)
  return {
    question: questionOf(fields.question),
    asked: numberOf(fields.asked),
    max: numberOrNull(fields.max) ?? askedMax,
    done: flagOf(fields.done),
    /** The branches that still wait for answers. */
    pending: textsOf(fields.pending),
  }
}

/**
 * The fixed kind tells a recorded answer from "branch_answered" and "done", the other members of
 * TriageAnswerResult.
 */
export function normaliseTriageAnswer(raw: unknown) {
  const fields = fieldsOf(raw)
  return {
    kind: 'recorded' as const,
    next: questionOf(fields.next),
    done: flagOf(fields.done),
    summary: textOf(fields.summary),
    familySummary: familySummaryOf(fields),
  }
}

export function normaliseBaselineAnswer(raw: unknown) {
  const fields = fieldsOf(raw)
  return { familySummary: familySummaryOf(fields), next: normaliseBaselineQuestion(fields.next) }
}

/**
 * An empty answer is readable too and gives null for seq and status. A missing status stays null,
 * while one that is sent but not known becomes "unknown", so the two remain distinct.
 */
export function normaliseAssessment(raw: unknown) {
  const fields = fieldsOf(raw)
  return {
    summary: textOf(fields.summary),
    familySummary: familySummaryOf(fields),
    /** The number of the entry that the write has made in the timeline, by which it can be taken back. */
    seq: numberOrNull(fields.seq),
    status: (fields.status ?? null) === null ? null : nodeStatusOf(fields.status),
  }
}

/**
 * Entries are told apart by their number, so one without it gets -1 and is dropped, while 0 is
 * kept. The payload's text is read only for "note_added"; for other types the note is null.
 */
function timelineEntryOf(raw: unknown) {
  const fields = fieldsOf(raw)
  const seq = numberOrNull(fields.seq) ?? -1
  if (seq < 0) return null
  return {
    seq,
    at: textOf(fields.at),
    type: textOf(fields.type),
    actorRole: oneOf(ROLES, fields.actorRole, 'system'),
    familySummary: familySummaryOf(fields),
    /** Whether whoever reads the entry may take it back. */
    retractable: flagOf(fields.retractable),
    retracted: flagOf(fields.retracted),
    nodeKey: nonEmptyTextOrNull(fields.nodeKey),
    note: fields.type === 'note_added' ? nonEmptyTextOrNull(fieldsOf(fields.payload).text) : null,
  }
}

export const normaliseTimeline = (raw: unknown) => listOf(unwrapped(raw, 'items'), timelineEntryOf)

/**
 * Milestones need no field of their own here, but those without a usable step are filtered out
 * afterwards. From 60, 54 and 48 months, where the step of 54 has no nodeKey, 48 and 60 remain, in
 * that order.
 */
export function normaliseRoadmap(raw: unknown) {
  const fields = fieldsOf(raw)
  const milestones = entriesOf(fields.milestones, [], (milestone) => ({
    atMonths: numberOf(milestone.atMonths),
    label: textOf(milestone.label),
    steps: entriesOf(milestone.steps, ['nodeKey'], (step) => ({
      nodeKey: textOf(step.nodeKey),
      title: textOf(step.title),
      branch: textOf(step.branch),
      branchTitle: textOf(step.branchTitle),
    })),
  }))
  return {
    ageMonths: numberOrNull(fields.ageMonths),
    milestones: milestones
      .filter(({ steps }) => steps.length > 0)
      .sort((one, other) => one.atMonths - other.atMonths),
  }
}
