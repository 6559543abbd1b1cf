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
import {
  type AssessmentResult,
  type BaselineAnswerResult,
  type BranchInfo,
  type BranchOverview,
  defaultTriageMax,
  type ListedProfile,
  type MapBranch,
  type MapNode,
  type NodePractice,
  type NodeState,
  type NodeTool,
  nodeStatuses,
  type PlanPractice,
  type ProfileContext,
  type Roadmap,
  type SkillsOverview,
  type SkillsProfile,
  type SkillsState,
  type TimelineEntry,
  type TodayPlan,
  type TriageAnswerResult,
  type TriageQuestion,
  type TriageStep,
} from './records.ts'

const ROLES = ['guardian', 'self', 'practitioner', 'reporter'] as const

/** The entries of a list that have a text in each of the `required` fields. */
function entriesOf<Entry>(raw: unknown, required: string[], read: (fields: Fields) => Entry) {
  return listOf(raw, (entry) => {
    const fields = fieldsOf(entry)
    return required.every((name) => textOf(fields[name])) ? read(fields) : null
  })
}

/** A list comes bare, or in a record under one of these names. */
const unwrapped = (raw: unknown, ...names: string[]) =>
  [raw, ...names.map((name) => fieldsOf(raw)[name])].find(Array.isArray)

const byOrder = (one: { order: number }, other: { order: number }) => one.order - other.order
const nodeStatusOf = (raw: unknown) => oneOf(nodeStatuses, raw) ?? 'unknown'
const familySummaryOf = (fields: Fields) => textOf(fields.familySummary) || textOf(fields.summary)

export function normaliseProfile(raw: unknown): SkillsProfile {
  const fields = fieldsOf(raw)
  return {
    id: textOf(fields.id),
    displayName: textOf(fields.displayName),
    subjectRef: nonEmptyTextOrNull(fields.subjectRef),
    ageMonths: numberOrNull(fields.ageMonths),
  }
}

const listedProfileOf = (fields: Fields): ListedProfile => ({
  ...normaliseProfile(fields),
  access: {
    role: oneOf(ROLES, fields.myRole) ?? 'guardian',
    level: textOf(fields.myLevel) || 'owner',
    branches: Array.isArray(fields.myBranches) ? textsOf(fields.myBranches) : null,
  },
})

/** Null for an answer without a list: read as an empty one, it would say that every access has ended. */
export function normaliseProfiles(raw: unknown): ListedProfile[] | null {
  const list = unwrapped(raw, 'items')
  return list ? entriesOf(list, ['id'], listedProfileOf) : null
}

function contextOf(fields: Fields): ProfileContext | null {
  const context = {
    schooling: nonEmptyTextOrNull(fields.schooling),
    communicatesWith: textsOf(fields.communicatesWith),
    knowsDiagnosis: nonEmptyTextOrNull(fields.knowsDiagnosis),
    schoolSupport: textsOf(fields.schoolSupport),
  }
  return Object.values(context).some((value) => value?.length) ? context : null
}

function branchOverviewOf(fields: Fields): BranchOverview {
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
    expectedNode: nonEmptyTextOrNull(fields.expectedNode),
    started: typeof fields.started === 'boolean' ? fields.started : nextNode !== null,
    searching: flagOf(fields.searching),
    achieved: numberOf(counts.achieved),
    seen: numberOf(counts.achieved) + numberOf(counts.reported),
    notDue: numberOf(counts.not_due),
    notApplicable: numberOf(counts.not_applicable),
    stepCount: numberOf(fields.stepCount),
  }
}

export function normaliseOverview(raw: unknown): SkillsOverview {
  const fields = fieldsOf(raw)
  return {
    ...listedProfileOf(fields),
    context: contextOf(fieldsOf(fields.context)),
    branches: entriesOf(fields.branches, ['branch'], branchOverviewOf).sort(byOrder),
  }
}

function nodeStateOf(fields: Fields): NodeState {
  const age = fieldsOf(fields.typicalAge)
  const fromMonths = numberOrNull(age.fromMonths)
  const toMonths = numberOrNull(age.toMonths)
  return {
    key: textOf(fields.key),
    label: textOf(fields.label),
    branch: textOf(fields.branch),
    title: textOf(fields.title),
    sequence: numberOf(fields.sequence),
    kind: oneOf(['gate', 'profile'], fields.kind) ?? 'ladder',
    status: nodeStatusOf(fields.status),
    confirmedRole: nonEmptyTextOrNull(fields.confirmedRole),
    reportedBy: listOf(fields.reportedBy, convertedTextOf),
    lastEventAt: nonEmptyTextOrNull(fields.lastEventAt),
    typicalAge: fromMonths !== null && toMonths !== null ? { fromMonths, toMonths } : null,
  }
}

export function normaliseState(raw: unknown): SkillsState {
  const { asOf, nodes } = fieldsOf(raw)
  return { asOf: nonEmptyTextOrNull(asOf), nodes: entriesOf(nodes, ['key'], nodeStateOf) }
}

export function normalisePlanPractice(raw: unknown): PlanPractice {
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
    setting: oneOf(['clinic', 'school', 'app', 'other'], fields.setting) ?? 'home',
    timesPerWeek: numberOrNull(fields.timesPerWeek),
    doneThisWeek: numberOf(fields.doneThisWeek),
    doneToday: flagOf(fields.doneToday),
  }
}

export const normalisePlan = (raw: unknown): PlanPractice[] =>
  entriesOf(unwrapped(raw, 'items', 'plan'), ['id', 'nodeKey'], normalisePlanPractice)

export function normaliseToday(raw: unknown): TodayPlan {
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

export function normaliseBranchInfo(raw: unknown, askedKey = ''): BranchInfo {
  const { key, title, summary } = fieldsOf(raw)
  return { key: textOf(key) || askedKey, title: textOf(title), summary: textOf(summary) }
}

export const normaliseMap = (raw: unknown): MapBranch[] =>
  entriesOf(fieldsOf(raw).branches, ['key'], (fields) => ({
    ...normaliseBranchInfo(fields),
    order: numberOf(fields.order),
    nodeCount: numberOf(fields.nodeCount),
  })).sort(byOrder)

const nodePracticeOf = (fields: Fields): NodePractice => ({
  key: textOf(fields.key),
  title: textOf(fields.title),
  setting: oneOf(['clinic', 'both'], fields.setting) ?? 'home',
  how: textOf(fields.how),
  dose: nonEmptyTextOrNull(fields.dose),
})

function toolOf(raw: unknown): NodeTool | null {
  const fields = fieldsOf(raw)
  const id = textOf(fields.id)
  const title = textOf(fields.title)
  const type = oneOf(['practice', 'printable', 'evidence'], fields.type)
  return id && title && type ? { id, type, title, body: nonEmptyTextOrNull(fields.body) } : null
}

const confirmRoleOf = (raw: unknown) =>
  oneOf(['guardian', 'practitioner', 'self'], textOf(raw).replace(/_with_ai_check$/, ''))

export function normaliseNode(raw: unknown, askedKey: string): MapNode {
  const fields = fieldsOf(raw)
  const key = textOf(fields.key) || askedKey
  const practices = entriesOf(fields.practices, ['key'], nodePracticeOf)
  const asTool = (practice: NodePractice): NodeTool => ({
    id: `${key}.${practice.key}`,
    type: 'practice',
    title: practice.title,
    body: practice.how || null,
  })
  return {
    key,
    label: textOf(fields.label),
    branch: textOf(fields.branch),
    title: textOf(fields.title),
    concept: textOf(fields.concept),
    practices,
    confirm: [...new Set(listOf(fields.confirm, confirmRoleOf))],
    tools: Array.isArray(fields.tools) ? listOf(fields.tools, toolOf) : practices.map(asTool),
  }
}

function questionOf(raw: unknown): TriageQuestion | null {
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
    asker: oneOf(['self', 'therapist'], fields.asker) ?? 'parent',
    achievedWhen: textOf(fields.achievedWhen),
    emergingWhen: nonEmptyTextOrNull(fields.emergingWhen),
    position: numberOrNull(fields.position) ?? 1,
    max: numberOrNull(fields.max) ?? defaultTriageMax,
    followUp: flagOf(fields.followUp),
  }
}

/** A branch's own question tells how many were asked and how many may follow, not its place. */
export function normaliseBaselineQuestion(raw: unknown): TriageQuestion | null {
  const question = questionOf(raw)
  if (!question) return null
  const asked = numberOf(fieldsOf(raw).asked)
  const remaining = Math.max(1, numberOf(fieldsOf(raw).remainingMax))
  return { ...question, position: asked + 1, max: asked + remaining, followUp: false }
}

export function normaliseTriageStep(raw: unknown, askedMax: number): TriageStep {
  const fields = fieldsOf(raw)
  return {
    question: questionOf(fields.question),
    asked: numberOf(fields.asked),
    max: numberOrNull(fields.max) ?? askedMax,
    done: flagOf(fields.done),
    pending: textsOf(fields.pending),
  }
}

export function normaliseTriageAnswer(raw: unknown): TriageAnswerResult {
  const fields = fieldsOf(raw)
  return {
    kind: 'recorded',
    next: questionOf(fields.next),
    done: flagOf(fields.done),
    summary: textOf(fields.summary),
    familySummary: familySummaryOf(fields),
  }
}

export function normaliseBaselineAnswer(raw: unknown): BaselineAnswerResult {
  const fields = fieldsOf(raw)
  return { familySummary: familySummaryOf(fields), next: normaliseBaselineQuestion(fields.next) }
}

export function normaliseAssessment(raw: unknown): AssessmentResult {
  const fields = fieldsOf(raw)
  return {
    summary: textOf(fields.summary),
    familySummary: familySummaryOf(fields),
    seq: numberOrNull(fields.seq),
    status: (fields.status ?? null) === null ? null : nodeStatusOf(fields.status),
  }
}

function timelineEntryOf(raw: unknown): TimelineEntry | null {
  const fields = fieldsOf(raw)
  const seq = numberOrNull(fields.seq) ?? -1
  if (seq < 0) return null
  return {
    seq,
    at: textOf(fields.at),
    type: textOf(fields.type),
    actorRole: oneOf(ROLES, fields.actorRole) ?? 'system',
    familySummary: familySummaryOf(fields),
    retractable: flagOf(fields.retractable),
    retracted: flagOf(fields.retracted),
    nodeKey: nonEmptyTextOrNull(fields.nodeKey),
    note: fields.type === 'note_added' ? nonEmptyTextOrNull(fieldsOf(fields.payload).text) : null,
  }
}

export const normaliseTimeline = (raw: unknown): TimelineEntry[] =>
  listOf(unwrapped(raw, 'items'), timelineEntryOf)

export function normaliseRoadmap(raw: unknown): Roadmap {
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
