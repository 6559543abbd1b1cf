import { SkillsApiError } from '../api/errors.ts'
import {
  type BranchOverview,
  defaultTriageMax,
  type TriageQuestion,
  type TriageStep,
} from '../api/records.ts'
import type { SkillsClient } from '../api/skills-client.ts'
import type { Asking, QuestionSource } from './question-flow.ts'

export interface StartAsking extends Asking {
  /** How many branches still wait for a follow-up. */
  pending: number
}

const triageState = ({ done, question, pending }: TriageStep): StartAsking | { kind: 'done' } =>
  done || !question ? { kind: 'done' } : { kind: 'asking', question, pending: pending.length }

/** The starting questions, across all branches. Without a profile's id it waits for the profile. */
export function startingPointSource(
  api: SkillsClient,
  personId: string,
  knownProfileId?: string,
): QuestionSource<StartAsking, { kind: 'done' }> {
  let profileId = knownProfileId ?? ''
  const read = async () => triageState(await api.triageNext(profileId))
  // Only a read tells how many follow-ups are left.
  const straightTo = (question: TriageQuestion | null) =>
    question && !question.followUp
      ? async () => ({ kind: 'asking', question, pending: 0 }) as const
      : read
  const over = async () => ({ kind: 'done' }) as const

  return {
    async first(isWanted) {
      profileId ||= (await api.waitForProfile(personId, { stopped: () => !isWanted() }))?.id ?? ''
      if (!profileId || !isWanted()) throw new Error('skills: no profile to ask about')
      return read()
    },

    async answer({ question }, answer, eventId) {
      const given = { ...question, answer }
      const result = await api.answerTriage(profileId, given, defaultTriageMax, null, eventId)
      if (result.kind === 'recorded') {
        return { canBeTakenBack: true, next: result.done ? over : straightTo(result.next) }
      }
      return { canBeTakenBack: false, next: result.kind === 'done' ? over : read }
    },

    async undo(eventId) {
      const step = await api.undoTriage(profileId, defaultTriageMax, eventId)
      return !step || step.question?.followUp ? read : async () => triageState(step)
    },
  }
}

export interface BranchAsking extends Asking {
  source: 'triage' | 'baseline'
}

interface LastAnswer {
  /** "answered": somebody else was quicker; "nothing": no question was open. */
  outcome: 'saved' | 'answered' | 'nothing'
  /** What the service made of the answer, in words for the family. */
  said: string | null
  unsure: boolean
  /** Whether the answer has ended the search for the child's place on the branch. */
  searched: boolean
}

export interface BranchDone extends LastAnswer {
  kind: 'done'
  branch: BranchOverview | null
}

/** The open questions of one branch, then those that search for the child's place on it. */
export function branchSource(
  api: SkillsClient,
  profileId: string,
  branchKey: string,
): QuestionSource<BranchAsking, BranchDone> {
  const asking = (question: TriageQuestion, source: BranchAsking['source']) =>
    ({ kind: 'asking', question, source }) as const

  const nextAskState = (last?: LastAnswer) => async (isWanted: () => boolean) => {
    const none = { outcome: 'nothing', said: null, unsure: false, searched: false } as const
    const done = { kind: 'done', ...(last ?? none) } as const
    if (!done.searched) {
      const { question } = await api.triageNext(profileId, defaultTriageMax, branchKey)
      if (question) return asking(question, 'triage')
    }
    if (!isWanted()) return { ...done, branch: null }
    // Without an answer before it, going on would say "Saved." of a read that failed.
    const overview = await api
      .overview(profileId)
      .catch((failure) => (last ? null : Promise.reject(failure)))
    const branch = overview?.branches.find((one) => one.branch === branchKey) ?? null
    const question =
      branch?.searching && isWanted() && (await api.baselineNext(profileId, branchKey))
    return question ? asking(question, 'baseline') : { ...done, branch }
  }

  return {
    first: nextAskState(),

    async answer({ question, source }, answer, eventId) {
      const given = { ...question, answer }
      const after = (outcome: LastAnswer['outcome'], said = '') =>
        nextAskState({
          outcome,
          said: said || null,
          unsure: answer === 'dont_know',
          searched: source === 'baseline',
        })
      if (source === 'triage') {
        const result = await api.answerTriage(
          profileId,
          given,
          defaultTriageMax,
          branchKey,
          eventId,
        )
        return result.kind === 'recorded'
          ? { canBeTakenBack: true, next: after('saved', result.familySummary) }
          : { canBeTakenBack: false, next: after('answered') }
      }
      try {
        const { next, familySummary } = await api.answerBaseline(
          profileId,
          branchKey,
          given,
          eventId,
        )
        return {
          canBeTakenBack: false,
          next: next ? async () => asking(next, 'baseline') : after('saved', familySummary),
        }
      } catch (failure) {
        // Somebody else has answered it meanwhile: no further tap could ever succeed.
        if (!(failure instanceof SkillsApiError && failure.status === 409)) throw failure
        return { canBeTakenBack: false, next: after('answered') }
      }
    },

    async undo(eventId) {
      await api.undoTriage(profileId, defaultTriageMax, eventId)
      return nextAskState()
    },
  }
}
