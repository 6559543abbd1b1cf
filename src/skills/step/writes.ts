import { madeFrom } from '#core/http/failure.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import type { Write } from '#core/writes/create-writes.ts'
import type { AssessmentResult, PlanPractice, TimelineEntry } from '../api/records.ts'
import type { SkillsClient } from '../api/skills-client.ts'

interface Step {
  profileId: string
  branch?: string
  nodeKey: string
}

/** The records of the service that are written about a step, whichever screen does so. */
export const stepSubjects = {
  standing: ({ profileId, nodeKey }: Step) => `standing ${profileId}/${nodeKey}`,
  plan: ({ profileId, nodeKey }: Step) => `home plan ${profileId}/${nodeKey}`,
  entry: (profileId: string, seq: number | null) => `entry ${profileId}/${seq}`,
}

/** The id by which the service counts a write and its repetition as one. */
export const eventIdOf = (writeId: string) => `app-${writeId}`

/** Entries belong to whoever may take them back: those of the other parent never count as one's own. */
export const isOwnSince = (before: string | null, { at, retractable, retracted }: TimelineEntry) =>
  retractable && !retracted && !(before && Date.parse(at) <= Date.parse(before))

/** Whether a practice is to stand in the home plan, by its key. */
type PlanWords = Record<string, boolean>

/** Answers what then stands there of the step's practices. */
export type PlanWrite = Write<PlanPractice[], void, PlanWords>

const keyOf = ({ practiceKey, id }: PlanPractice) => practiceKey ?? id

/** Some of the step's practices have left the plan, and others have not. */
export class PartlyRemovedError extends Error {
  override name = 'PartlyRemovedError'
}

/** What is written about one step of one child. */
export function stepWrites(api: SkillsClient, step: Step) {
  const { profileId, branch, nodeKey } = step

  /** `before`: when the newest entry was made that the reader has before them. */
  const assessing =
    (carries: string, assess: SkillsClient['reportSeen']) =>
    (before: string | null): Write<AssessmentResult> => ({
      carries,
      second: 'nothing',
      send: (id) => assess(profileId, nodeKey, eventIdOf(id)),
      async find() {
        const [entries, { nodes }] = await Promise.all([
          api.timeline(profileId, nodeKey),
          api.state(profileId, { branch }),
        ])
        const own = entries.find((entry) => entry.type === 'assessed' && isOwnSince(before, entry))
        const status = nodes.find(({ key }) => key === nodeKey)?.status ?? null
        return own ? { ...own, summary: '', status } : null
      },
    })

  const changingPlan = (words: PlanWords, send: () => Promise<PlanPractice[]>): PlanWrite => ({
    carries: words,
    // A practice that is added twice, perhaps by both parents, is drawn once and taken out as one.
    second: 'nothing',
    isRecord: true,
    send,
    async find({ words }) {
      const entries = (await api.plan(profileId)).filter((entry) => entry.nodeKey === nodeKey)
      const isSo = ([key, isIn]: [string, boolean]) =>
        entries.some((entry) => keyOf(entry) === key) === isIn
      return Object.entries(words).every(isSo) ? entries : null
    },
    // A refusal may also mean that the other parent has just done the same.
    mayBeEcho: () => true,
  })

  return {
    reportSeen: assessing('seen', api.reportSeen),
    confirm: assessing('confirmed', api.confirmStep),

    addToPlan: (practiceKey: string): PlanWrite =>
      changingPlan({ [practiceKey]: true }, async () => [
        { ...(await api.addToPlan(profileId, { nodeKey, practiceKey })), practiceKey },
      ]),

    /** `entries`: all of the step's that the family has before them. */
    removeFromPlan: (entries: readonly PlanPractice[]): PlanWrite =>
      changingPlan(Object.fromEntries(entries.map((one) => [keyOf(one), false])), async () => {
        const isSamePerson = samePersonCheck()
        for (const { id } of entries) {
          if (!isSamePerson()) break
          await api.endPlan(profileId, id).catch((failure) => {
            throw id === entries[0]?.id ? failure : madeFrom(failure, new PartlyRemovedError())
          })
        }
        return []
      }),
  }
}

/** The same words may have been noted before: only what is newer than all that stood there counts. */
export const addingNote = (
  api: SkillsClient,
  { profileId, nodeKey }: Step,
  text: string,
): Write<unknown, number, string> => ({
  carries: text,
  second: 'double',
  async known() {
    const entries = await api.timeline(profileId, nodeKey)
    return Math.max(-1, ...entries.map(({ seq }) => seq))
  },
  send: () => api.addNote(profileId, { nodeKey, text }),
  async find({ known: newest, beyond }) {
    const entries = await api.timeline(profileId, nodeKey)
    const isOwn = (one: TimelineEntry) => one.seq > newest && one.retractable && one.note === text
    return entries.filter(isOwn)[beyond]
  },
})

/** Without its step, an entry is looked for among the child's newest. */
export const takingBack = (
  api: SkillsClient,
  profileId: string,
  seq: number,
  nodeKey?: string,
): Write<unknown, void, number> => ({
  carries: seq,
  second: 'nothing',
  send: (id) => api.retract(profileId, seq, eventIdOf(id)),
  async find() {
    const entries = await api.timeline(profileId, nodeKey)
    return entries.find((entry) => entry.seq === seq && entry.retracted)
  },
})
