/*
 * Binds one caller to one child's profile and returns what can be done there. visit first loads
 * the profile and the caller's rights, and throws if either is missing, so the returned methods
 * can rely on both. step and standing check the branch, while the level is checked by allow alone,
 * which has to be called before a write. record and retract store the change first and then let
 * the journey know how the child talks.
 */
import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal } from '../ground/router.ts'
import { createSkillsAccess, isGranted } from './access.ts'
import { createEvents, type SkillsEvent } from './events.ts'
import { mapOf } from './map.ts'
import { once } from './once.ts'
import { standingOf } from './standing.ts'
import { reportTalking, TALKING } from './talking.ts'

export const PROFILE = '/v1/profiles/:id'
export const clientEventId = text(/^app-[\da-f-]{32,36}$/, 'must be "app-" and a random id')

/** Also said of a stranger's child: that it exists is nobody else's business. */
export const noProfile = () =>
  new Refusal(404, 'There is no such profile', { code: 'PROFILE_NOT_FOUND' })

/** One caller at one profile, who finds only the branches that were granted. */
export function visit(ground: Ground, caller: Caller, profileId: string) {
  const access = createSkillsAccess(ground)
  const profile = access.profileById(profileId)
  // Without a profile the rights are not looked up; both cases end in the same 404.
  const rights = profile && access.rightsOf(caller, profile.childRef)
  if (!profile || !rights) throw noProfile()
  const map = mapOf(ground)
  const events = createEvents(ground)
  const label = rights.role === 'practitioner' ? rights.label : null
  const actor = { uid: caller.uid, role: rights.role, label }
  const sees = (branch: string) => isGranted(rights, branch)

  function checkBranch(key: string): void {
    if (sees(map.branch(key).key)) return
    throw new Refusal(403, 'This branch was not granted', { code: 'PROFILE_BRANCH_NOT_GRANTED' })
  }

  // Must run after the write, because reportTalking works the standing out again from the stored
  // events. A retraction needs it as well: taking back a finding can lower the reached step.
  const passOn = ({ nodeKey, finding }: SkillsEvent): void => {
    if (finding && map.step(nodeKey).branch === TALKING) reportTalking(ground, profile)
  }

  return {
    profile,
    rights,
    actor,
    map,
    sees,

    step(nodeKey: string) {
      const step = map.step(nodeKey)
      checkBranch(step.branch)
      return step
    },

    /** Of all granted branches, or of this one alone. */
    standing(branch?: string, asOf?: number) {
      // A branch asked for by name is refused with 403 if it was not granted; without a name, such
      // branches are left out silently.
      if (branch) checkBranch(branch)
      const standing = standingOf(ground, profile, asOf)
      const wanted = (key: string) => (branch ? key === branch : sees(key))
      return { ...standing, places: standing.places.filter((place) => wanted(place.branch.key)) }
    },

    /** Lets the family pass as "guardian", and a practitioner by the level. */
    allow(...allowed: ('guardian' | 'confirm' | 'log' | 'read')[]): void {
      // Rights without a level count as "guardian", so a practitioner passes only where the own
      // level is listed; the levels do not include one another.
      if (allowed.includes(rights.level ?? 'guardian')) return
      throw new Refusal(403, 'This is not for you to do', { code: 'PROFILE_FORBIDDEN' })
    },

    record(happening: Parameters<typeof events.record>[2]): SkillsEvent {
      const event = events.record(profile.id, actor, happening)
      passOn(event)
      return event
    },

    retract(event: SkillsEvent): void {
      events.retract(event.seq)
      passOn(event)
    },

    once: (body: { clientEventId: string }, write: () => object) =>
      once(ground, caller.uid, body.clientEventId, write),
  }
}

export type Visit = ReturnType<typeof visit>
