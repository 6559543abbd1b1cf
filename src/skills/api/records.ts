export const nodeStatuses = [
  'not_due',
  'unknown',
  'not_yet',
  'emerging',
  'reported',
  'achieved',
  'lost',
  'not_applicable',
] as const

/** "reported": the family has seen it, and it waits to be confirmed; "achieved": it is confirmed. */
export type NodeStatus = (typeof nodeStatuses)[number]

/** The answers to a question, in the order of their buttons. Skipping it answers "dont_know". */
export const triageAnswers = ['yes', 'sometimes', 'no', 'dont_know'] as const
export type TriageAnswer = (typeof triageAnswers)[number]

export const defaultTriageMax = 8

export interface SkillsProfile {
  id: string
  displayName: string
  /** The child's reference: "journey:" and the person's id. */
  subjectRef: string | null
  ageMonths: number | null
}

type ProfileRole = 'guardian' | 'self' | 'practitioner' | 'reporter'

interface ProfileAccess {
  role: ProfileRole
  /** "owner"; for a practitioner "confirm", "log" or "read". */
  level: string
  /** Null means every branch. */
  branches: string[] | null
}

export interface ListedProfile extends SkillsProfile {
  access: ProfileAccess
}

export interface ProfileContext {
  schooling: string | null
  communicatesWith: string[]
  knowsDiagnosis: string | null
  schoolSupport: string[]
}

export interface BranchOverview {
  branch: string
  title: string
  order: number
  currentNode: string | null
  reachedNode: string | null
  reachedTitle: string | null
  nextNode: string | null
  nextTitle: string | null
  /** The step that is usual at the child's age. */
  expectedNode: string | null
  started: boolean
  /** The child's place is not known yet, and questions are open. */
  searching: boolean
  achieved: number
  /** The steps that are confirmed or only reported. */
  seen: number
  notDue: number
  notApplicable: number
  stepCount: number
}

export interface SkillsOverview extends ListedProfile {
  context: ProfileContext | null
  branches: BranchOverview[]
}

export interface NodeState {
  key: string
  label: string
  branch: string
  title: string
  /** The step's place on the branch's ladder. */
  sequence: number
  kind: 'gate' | 'profile' | 'ladder'
  status: NodeStatus
  confirmedRole: string | null
  reportedBy: string[]
  lastEventAt: string | null
  typicalAge: { fromMonths: number; toMonths: number } | null
}

export interface SkillsState {
  asOf: string | null
  nodes: NodeState[]
}

export type PracticeSetting = 'home' | 'clinic' | 'school' | 'app' | 'other'

/** A practice that the family chose for its home plan. */
export interface PlanPractice {
  id: string
  nodeKey: string
  nodeLabel: string
  nodeTitle: string
  branchKey: string
  title: string
  practiceKey: string | null
  toolId: string | null
  how: string | null
  lastDoneAt: string | null
  familySummary: string | null
  setting: PracticeSetting
  timesPerWeek: number | null
  doneThisWeek: number
  doneToday: boolean
}

/** The tool that a practice was made from. A therapist's task with the same one is the same practice. */
export const practiceToolId = (
  practice: Pick<PlanPractice, 'toolId' | 'nodeKey' | 'practiceKey'>,
) =>
  practice.toolId ?? (practice.practiceKey ? `${practice.nodeKey}.${practice.practiceKey}` : null)

export interface NextStep {
  branchKey: string
  branchTitle: string
  nodeKey: string
  nodeTitle: string
  status: NodeStatus
  familySummary: string
}

export interface RecentAchievement {
  nodeKey: string
  nodeTitle: string
  at: string
  familySummary: string
}

export interface TodayPlan {
  practices: PlanPractice[]
  nextSteps: NextStep[]
  recentlyAchieved: RecentAchievement[]
}

export interface BranchInfo {
  key: string
  title: string
  summary: string
}

export interface MapBranch extends BranchInfo {
  order: number
  nodeCount: number
}

export interface NodePractice {
  key: string
  title: string
  setting: 'home' | 'clinic' | 'both'
  how: string
  dose: string | null
}

export interface NodeTool {
  id: string
  type: 'practice' | 'printable' | 'evidence'
  title: string
  body: string | null
}

export type ConfirmRole = 'guardian' | 'practitioner' | 'self'

export interface MapNode {
  key: string
  label: string
  branch: string
  title: string
  concept: string
  practices: NodePractice[]
  /** Who may confirm the step. */
  confirm: ConfirmRole[]
  tools: NodeTool[]
}

export interface TriageQuestion {
  branch: string
  branchTitle: string
  nodeKey: string
  text: string
  questionIndex: number
  /** For whom the question is written. */
  asker: 'self' | 'therapist' | 'parent'
  /** What "yes" means. */
  achievedWhen: string
  /** What "sometimes" means. */
  emergingWhen: string | null
  position: number
  max: number
  /** One more question on the same step. */
  followUp: boolean
}

export interface QuestionAnswer {
  nodeKey: string
  questionIndex: number
  answer: TriageAnswer
}

export interface TriageStep {
  question: TriageQuestion | null
  asked: number
  max: number
  done: boolean
  /** The branches that still wait for answers. */
  pending: string[]
}

export type TriageAnswerResult =
  | {
      kind: 'recorded'
      next: TriageQuestion | null
      done: boolean
      summary: string
      familySummary: string
    }
  | { kind: 'branch_answered' }
  | { kind: 'done' }

export interface BaselineAnswerResult {
  familySummary: string
  next: TriageQuestion | null
}

export interface AssessmentResult {
  summary: string
  familySummary: string
  /** The number of the entry that the write has made in the timeline, by which it can be taken back. */
  seq: number | null
  status: NodeStatus | null
}

export interface TimelineEntry {
  seq: number
  at: string
  type: string
  actorRole: ProfileRole | 'system'
  familySummary: string
  /** Whether whoever reads the entry may take it back. */
  retractable: boolean
  retracted: boolean
  nodeKey: string | null
  note: string | null
}

interface RoadmapStep {
  nodeKey: string
  title: string
  branch: string
  branchTitle: string
}

interface RoadmapMilestone {
  atMonths: number
  label: string
  steps: RoadmapStep[]
}

export interface Roadmap {
  ageMonths: number | null
  milestones: RoadmapMilestone[]
}
