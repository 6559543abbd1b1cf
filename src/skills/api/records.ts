import type * as read from './normalise.ts'

export { defaultTriageMax } from './normalise.ts'

// What the service answers. The fields are where they are read.

export type SkillsProfile = ReturnType<typeof read.normaliseProfile>
export type ListedProfile = NonNullable<ReturnType<typeof read.normaliseProfiles>>[number]
export type SkillsOverview = ReturnType<typeof read.normaliseOverview>
export type ProfileContext = NonNullable<SkillsOverview['context']>
export type BranchOverview = SkillsOverview['branches'][number]

export type SkillsState = ReturnType<typeof read.normaliseState>
export type NodeState = SkillsState['nodes'][number]
export type NodeStatus = NodeState['status']

export type PlanPractice = ReturnType<typeof read.normalisePlanPractice>
export type PracticeSetting = PlanPractice['setting']
export type TodayPlan = ReturnType<typeof read.normaliseToday>
export type NextStep = TodayPlan['nextSteps'][number]
export type RecentAchievement = TodayPlan['recentlyAchieved'][number]

export type MapBranch = ReturnType<typeof read.normaliseMap>[number]
export type MapNode = ReturnType<typeof read.normaliseNode>
export type NodePractice = MapNode['practices'][number]
export type NodeTool = MapNode['tools'][number]
export type ConfirmRole = MapNode['confirm'][number]

export type TriageStep = ReturnType<typeof read.normaliseTriageStep>
export type TriageQuestion = NonNullable<TriageStep['question']>
export type TriageAnswerResult =
  ReturnType<typeof read.normaliseTriageAnswer> | { kind: 'branch_answered' } | { kind: 'done' }

export type AssessmentResult = ReturnType<typeof read.normaliseAssessment>
export type TimelineEntry = ReturnType<typeof read.normaliseTimeline>[number]
export type Roadmap = ReturnType<typeof read.normaliseRoadmap>

/** The tool that a practice was made from. A therapist's task with the same one is the same practice. */
export const practiceToolId = (
  practice: Pick<PlanPractice, 'toolId' | 'nodeKey' | 'practiceKey'>,
) =>
  practice.toolId ?? (practice.practiceKey ? `${practice.nodeKey}.${practice.practiceKey}` : null)

/** The answers to a question, in the order of their buttons. Skipping it answers "dont_know". */
export const triageAnswers = ['yes', 'sometimes', 'no', 'dont_know'] as const
export type TriageAnswer = (typeof triageAnswers)[number]

export interface QuestionAnswer {
  nodeKey: string
  questionIndex: number
  answer: TriageAnswer
}
