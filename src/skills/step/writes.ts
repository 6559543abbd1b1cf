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

export interface PlanChange {
  entries: PlanPractice[]
  /** What was to be added stood there before. */
  isOld?: boolean
}

/** Carries the practice that is to be added, or null to take out all of the step's. */
export type PlanWrite = Write<PlanChange, void, string | null>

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

  const planEntries = async () =>
    (await api.plan(profileId)).filter((entry) => entry.nodeKey === nodeKey)

  /** Goes by what stands in the plan now: the other parent may have changed it meanwhile. */
  function changingPlan(
    carries: string | null,
    change: (standing: PlanPractice[]) => Promise<PlanChange>,
    isMade: (entries: PlanPractice[]) => boolean,
  ) {
    let standing: PlanPractice[] = []
    return {
      carries,
      async known() {
        standing = await planEntries()
      },
      send: () => change(standing),
      async find() {
        const entries = await planEntries()
        return isMade(entries) ? { entries } : null
      },
    }
  }

  return {
    reportSeen: assessing('seen', api.reportSeen),
    confirm: assessing('confirmed', api.confirmStep),

    addToPlan(practiceKey: string): PlanWrite {
      const isThere = (entries: PlanPractice[]) =>
        entries.some((entry) => entry.practiceKey === practiceKey)
      async function add(standing: PlanPractice[]): Promise<PlanChange> {
        if (isThere(standing)) return { entries: standing, isOld: true }
        const added = await api.addToPlan(profileId, { nodeKey, practiceKey })
        return { entries: [...standing, { ...added, practiceKey }] }
      }
      return { ...changingPlan(practiceKey, add, isThere), second: 'double' }
    },

    removeFromPlan(): PlanWrite {
      async function remove(standing: PlanPractice[]): Promise<PlanChange> {
        const isSamePerson = samePersonCheck()
        for (const { id } of standing) {
          if (!isSamePerson()) break
          await api.endPlan(profileId, id).catch((failure) => {
            throw id === standing[0]?.id ? failure : madeFrom(failure, new PartlyRemovedError())
          })
        }
        return { entries: [] }
      }
      return {
        ...changingPlan(null, remove, (entries) => entries.length === 0),
        second: 'nothing',
        // A refusal may also mean that the other parent has just taken it out.
        mayBeEcho: () => true,
      }
    },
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
  async find(newest) {
    const entries = await api.timeline(profileId, nodeKey)
    return entries.find((one) => one.seq > newest && one.retractable && one.note === text)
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
