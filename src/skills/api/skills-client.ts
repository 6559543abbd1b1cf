/*
 * Turns calls about skills profiles and the skills map into requests under `base`, and their
 * replies into normalised records. A read goes out once through `skillsGet`. Most writes go
 * through `postWithRetry`, which may send a second time under the same `clientEventId`; `addNote`
 * and `addToPlan` send once. Failures are converted in `bodyOf` before a method looks at them, so
 * that some 404 and 409 answers can become ordinary results instead of errors. The client keeps
 * nothing between calls.
 */
import { wasRefused } from '#core/http/failure.ts'
import type { HttpClient, HttpOptions } from '#core/http/http-client.ts'
import { type Clock, wait } from '#core/page/clock.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf } from '#lib/readers.ts'
import { newClientEventId } from '#lib/write-ids.ts'
import { isRetryableSkillsError, SkillsApiError, toSkillsApiError } from './errors.ts'
import {
  normaliseAssessment,
  normaliseBaselineAnswer,
  normaliseBaselineQuestion,
  normaliseBranchInfo,
  normaliseMap,
  normaliseNode,
  normaliseOverview,
  normalisePlan,
  normalisePlanPractice,
  normaliseProfile,
  normaliseProfiles,
  normaliseRoadmap,
  normaliseState,
  normaliseTimeline,
  normaliseToday,
  normaliseTriageAnswer,
  normaliseTriageStep,
} from './normalise.ts'
import {
  type AssessmentResult,
  defaultTriageMax,
  type PracticeSetting,
  type QuestionAnswer,
  type SkillsProfile,
  type TriageAnswerResult,
  type TriageStep,
} from './records.ts'

/** The profile of a new child is made a moment after the child. */
const profileWaitDelays: readonly number[] = [1000, 2000, 4000, 8000]

type Query = HttpOptions['params']

interface WaitOptions {
  delays?: readonly number[]
  sleep?: (delayMs: number) => Promise<void>
  /**
   * Asked before each lookup and not during a wait, so a stop takes effect when the running wait
   * ends.
   */
  stopped?: () => boolean
}

interface LoggedPractice {
  nodeKey: string
  practiceKey?: string | null
  /** Names a practice that has no key. */
  title?: string
  setting?: PracticeSetting
}

/** The path of a profile, whose id can come from the address bar. */
const profile = (profileId: string, rest = '') => `/v1/profiles/${pathSegment(profileId)}${rest}`

/**
 * Both the status and the code must match, so a 409 for another reason still reaches the caller as
 * a failure.
 */
const isConflict = (failure: unknown, code: string) =>
  failure instanceof SkillsApiError && failure.status === 409 && failure.code === code

const answerBody = ({ nodeKey, questionIndex, answer }: QuestionAnswer) => ({
  nodeKey,
  questionIndex,
  answer,
})

/**
 * The null comes after the spread, so it replaces any status found in the reply.
 */
const withoutStatus = (raw: unknown): AssessmentResult => ({
  ...normaliseAssessment(raw),
  status: null,
})

/** With `samePersonCheck`, nothing is repeated under the token of the next person on this device. */
export function createSkillsClient(
  base: string,
  http: HttpClient,
  clock: Clock,
  samePersonCheck: () => () => boolean,
) {
  const bodyOf = (call: Promise<{ data: unknown }>) =>
    call.then(
      ({ data }) => data,
      (failure) => Promise.reject(toSkillsApiError(failure)),
    )

  const skillsGet = (path: string, params?: Query) => bodyOf(http.get(base + path, { params }))

  const skillsPostOnce = (path: string, body: object, params?: Query) =>
    bodyOf(http.post(base + path, body, { params }))

  /** Whoever may have to repeat a write later brings its `eventId`. */
  async function postWithRetry(path: string, body: object, query?: Query, eventId?: string) {
    // Taken before the first send, so the later question is about the person who began the write.
    const isSamePerson = samePersonCheck()
    // Built once and sent both times: a fresh id for the second send would make it look like
    // another write.
    const write = { ...body, clientEventId: eventId ?? newClientEventId() }
    try {
      // Without `await` here a rejected send would leave the function past the `catch`.
      return await skillsPostOnce(path, write, query)
    } catch (failure) {
      if (!isRetryableSkillsError(failure) || !isSamePerson()) throw failure
      // One repeat at most, sent without a pause. Its own failure is thrown in place of the first,
      // except in the case below.
      return skillsPostOnce(path, write, query).catch((again) => {
        // "Too many requests" says nothing about the first one, which may have arrived.
        throw wasRefused(again) && isRetryableSkillsError(again) ? failure : again
      })
    }
  }

  async function findProfile(personId: string): Promise<SkillsProfile | null> {
    try {
      // The prefix stands outside the encoding, so its colon is sent as it is.
      const path = `/v1/profiles/by-subject/journey:${pathSegment(personId)}`
      const found = normaliseProfile(await skillsGet(path))
      // Null here would tell the caller that no profile exists, so a reply without an id is thrown
      // instead.
      if (!found.id) throw new Error('skills: by-subject returned no profile id')
      return found
    } catch (failure) {
      if (failure instanceof SkillsApiError && failure.status === 404) return null
      throw failure
    }
  }

  // Makes a method with `method` and `setting` fixed beforehand. The two made below differ in
  // these words alone and share the verdict.
  const assessing =
    (method: string, setting: string) =>
    async (profileId: string, nodeKey: string, eventId?: string) => {
      const path = profile(profileId, '/assess')
      const body = { nodeKey, verdict: 'achieved', method, setting }
      return normaliseAssessment(await postWithRetry(path, body, undefined, eventId))
    }

  async function timeline(profileId: string, nodeKey?: string | null, limit = 50) {
    const query = { node: nodeKey || null, limit }
    return normaliseTimeline(await skillsGet(profile(profileId, '/timeline'), query))
  }

  return {
    async listProfiles() {
      const profiles = normaliseProfiles(await skillsGet('/v1/profiles'))
      if (!profiles) throw new Error('skills: profiles returned no list')
      return profiles
    },

    findProfile,

    /** Never fails: null when no profile has come in time, or none may be had. */
    async waitForProfile(personId: string, options: WaitOptions = {}) {
      const { delays = profileWaitDelays, sleep = (ms) => wait(clock, ms), stopped } = options
      const isSamePerson = samePersonCheck()
      // The person and `stopped` are asked again after each wait. The loop has no count of its
      // own: it ends when the delays run out.
      for (let attempt = 0; !stopped?.() && isSamePerson(); attempt++) {
        try {
          const found = await findProfile(personId)
          if (found) return found
        } catch (failure) {
          // A retryable failure counts as a lookup without a profile and uses up a delay. Another
          // one ends the waiting, with null.
          if (!isRetryableSkillsError(failure)) break
        }
        // With the default delays the fifth lookup reads `delays[4]`, which is undefined, and the
        // loop ends after 15 seconds of waiting. An empty list allows one lookup.
        const delayMs = delays[attempt]
        if (delayMs === undefined) break
        await sleep(delayMs)
      }
      return null
    },

    async triageNext(profileId: string, max = defaultTriageMax, branch?: string | null) {
      const query = { max, branch: branch || null }
      return normaliseTriageStep(await skillsGet(profile(profileId, '/triage/next'), query), max)
    },

    async answerTriage(
      profileId: string,
      answer: QuestionAnswer,
      max = defaultTriageMax,
      branch?: string | null,
      eventId?: string,
    ): Promise<TriageAnswerResult> {
      const path = profile(profileId, '/triage/answer')
      const query = { max, branch: branch || null }
      try {
        return normaliseTriageAnswer(await postWithRetry(path, answerBody(answer), query, eventId))
      } catch (failure) {
        // These two conflicts are results, which the caller has to tell apart by `kind`. They can
        // also answer the second send of `postWithRetry`.
        if (isConflict(failure, 'TRIAGE_BRANCH_ANSWERED')) return { kind: 'branch_answered' }
        if (isConflict(failure, 'TRIAGE_DONE')) return { kind: 'done' }
        throw failure
      }
    },

    /** Null when there was no answer to take back. */
    async undoTriage(
      profileId: string,
      max = defaultTriageMax,
      eventId?: string,
    ): Promise<TriageStep | null> {
      try {
        // The empty body still gets a `clientEventId`, so one undo sent twice can be told from two
        // undos.
        const reply = await postWithRetry(profile(profileId, '/triage/undo'), {}, { max }, eventId)
        // Empties `pending` whatever the reply holds, so it has to come after the spread.
        return { ...normaliseTriageStep(reply, max), pending: [] }
      } catch (failure) {
        if (isConflict(failure, 'TRIAGE_NOTHING_TO_UNDO')) return null
        throw failure
      }
    },

    async baselineNext(profileId: string, branch: string) {
      const reply = await skillsGet(profile(profileId, `/baseline/${pathSegment(branch)}/next`))
      return normaliseBaselineQuestion(fieldsOf(reply).question)
    },

    async answerBaseline(
      profileId: string,
      branch: string,
      answer: QuestionAnswer,
      eventId?: string,
    ) {
      const path = profile(profileId, `/baseline/${pathSegment(branch)}/answer`)
      return normaliseBaselineAnswer(
        await postWithRetry(path, answerBody(answer), undefined, eventId),
      )
    },

    overview: async (profileId: string) => normaliseOverview(await skillsGet(profile(profileId))),

    async state(profileId: string, { branch, asOf }: { branch?: string; asOf?: string } = {}) {
      const query = { branch: branch || null, asOf: asOf || null }
      return normaliseState(await skillsGet(profile(profileId, '/state'), query))
    },

    today: async (profileId: string) =>
      normaliseToday(await skillsGet(profile(profileId, '/today'))),

    map: async () => normaliseMap(await skillsGet('/v1/map')),

    async branch(branchKey: string) {
      const reply = await skillsGet(`/v1/map/branches/${pathSegment(branchKey)}`)
      return normaliseBranchInfo(fieldsOf(reply).branch, branchKey)
    },

    node: async (nodeKey: string) =>
      normaliseNode(await skillsGet(`/v1/map/nodes/${pathSegment(nodeKey)}`), nodeKey),

    async logPractice(profileId: string, practice: LoggedPractice, eventId?: string) {
      const path = profile(profileId, '/practices/log')
      const { nodeKey, practiceKey, title, setting = 'home' } = practice
      // A key wins over a title. With `practiceKey: ''` and `title: 'Puzzle'` the body has the
      // title and no key.
      const body = { nodeKey, ...(practiceKey ? { practiceKey } : { title }), setting }
      return withoutStatus(await postWithRetry(path, body, undefined, eventId))
    },

    reportSeen: assessing('report', 'home'),
    confirmStep: assessing('observation', 'clinic'),

    addNote: async (profileId: string, { nodeKey, text }: { nodeKey: string; text: string }) =>
      withoutStatus(await skillsPostOnce(profile(profileId, '/notes'), { nodeKey, text })),

    /** The steps whose confirmation the signed-in practitioner may still take back. */
    async ownConfirmations(profileId: string): Promise<Set<string>> {
      // Asks for 200 entries instead of the usual 50. A confirmation beyond what the reply holds
      // is missing from the set.
      const own = (await timeline(profileId, null, 200))
        .filter(({ type, actorRole }) => type === 'assessed' && actorRole === 'practitioner')
        .filter(({ retractable, retracted }) => retractable && !retracted)
      // Entries without a node are dropped, and several confirmations of one node become one.
      return new Set(own.flatMap(({ nodeKey }) => nodeKey ?? []))
    },

    plan: async (profileId: string) => normalisePlan(await skillsGet(profile(profileId, '/plan'))),

    async addToPlan(profileId: string, pick: { nodeKey: string; practiceKey: string }) {
      const body = { nodeKey: pick.nodeKey, practiceKey: pick.practiceKey, setting: 'home' }
      return normalisePlanPractice(await skillsPostOnce(profile(profileId, '/plan'), body))
    },

    async endPlan(profileId: string, planId: string): Promise<void> {
      // No event id is taken from the caller, so a second call to `endPlan` carries a new one;
      // just the built-in repeat shares its id.
      await postWithRetry(profile(profileId, `/plan/${pathSegment(planId)}/end`), {})
    },

    timeline,

    async retract(profileId: string, eventSeq: number, eventId?: string): Promise<void> {
      try {
        await postWithRetry(profile(profileId, '/retract'), { eventSeq }, undefined, eventId)
      } catch (failure) {
        // A retraction that was made already counts as done, which covers a first send that
        // arrived but lost its answer.
        if (!isConflict(failure, 'ALREADY_RETRACTED')) throw failure
      }
    },

    roadmap: async (profileId: string, horizonMonths = 72) =>
      normaliseRoadmap(await skillsGet(profile(profileId, '/roadmap'), { horizonMonths })),
  }
}

export type SkillsClient = ReturnType<typeof createSkillsClient>
