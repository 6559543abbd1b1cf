import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { createJourneyStore } from '../journey/store.ts'
import { childRefOf, createSkillsAccess, type Grant } from './access.ts'
import { createEvents, type Status } from './events.ts'
import { createHomePlan } from './home-plan.ts'
import { mapOf } from './map.ts'
import { overviewOf, standingOf } from './standing.ts'

/** The status of each refusal, and the call that meets it. */
const REFUSALS = {
  TRIAGE_BRANCH_ANSWERED: [409, 'POST', '/triage/answer'],
  TRIAGE_DONE: [409, 'POST', '/triage/answer'],
  TRIAGE_NOTHING_TO_UNDO: [409, 'POST', '/triage/undo'],
  ALREADY_RETRACTED: [409, 'POST', '/retract'],
  PROFILE_BRANCH_NOT_GRANTED: [403, 'GET', '/state'],
  care_level_read_only: [403, 'POST', '/plan/items'],
} as const

/** A child is named by the number of a guardian, or by its reference. */
export function childNamed(ground: Ground, { person }: DriverTools, who: string): string {
  if (!who.startsWith('+')) return who
  const child = createJourneyStore(ground).childOf(person(who).uid)
  if (!child) throw new Error(`${who} has no child`)
  return childRefOf(child.id)
}

export function createSkillsDriver(ground: Ground, tools: DriverTools) {
  const access = createSkillsAccess(ground)
  const events = createEvents(ground)
  const homePlan = createHomePlan(ground)

  /** What is true of a child's growth. Its profile is there from this moment on. */
  function growth(who: string) {
    const profile = access.profileOf(childNamed(ground, tools, who))
    const { id, childRef } = profile
    const standing = () => standingOf(ground, profile)
    return {
      profileId: id,
      childRef,
      status: (nodeKey: string) => standing().stateOf(nodeKey)?.status,
      branch: (key: string) =>
        standing()
          .places.map(overviewOf)
          .find(({ branch }) => branch === key),
      /** Those that were not taken back, the oldest first. */
      entries: (nodeKey?: string) =>
        standing().events.filter((event) => !nodeKey || event.nodeKey === nodeKey),
      homePlan: () => homePlan.of(id),

      /** In nobody's name. */
      setStep(nodeKey: string, finding: Status): void {
        const actor = { uid: null, role: 'system' } as const
        events.record(id, actor, { type: 'assessed', nodeKey: step(nodeKey).key, finding })
      },
      addToHomePlan: (nodeKey: string, practiceKey = 'play') =>
        homePlan.add(id, step(nodeKey).key, practiceKey),

      /** The access alone: no connection of the care team begins or ends by it. */
      grant: (phone: string, { level = 'confirm', branches = null }: Partial<Grant> = {}) =>
        access.grant(childRef, tools.person(phone).uid, { level, branches }),
      withdraw: (phone: string) => access.withdraw(childRef, tools.person(phone).uid),
    }
  }

  const step = (nodeKey: string) => mapOf(ground).step(nodeKey)

  return {
    growth,
    /** A step of the map, with its title and practices. */
    growthStep: step,

    /** The next call that can meet this refusal does, and changes nothing. */
    refuseGrowth(code: keyof typeof REFUSALS, times = 1): void {
      const [status, method, path] = REFUSALS[code]
      tools.fault({ method, path, times, answer: { status, body: { code } } })
    },

    /** Fifteen branches of forty steps. */
    useLargeMap: () => ground.db.put('skillsMapSize', { stepsPerBranch: 40 }),
  }
}
