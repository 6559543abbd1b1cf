/*
 * Serves the reading side of a child's profile: who it is, the states of its steps, what matters
 * today and what lies ahead. The list and the look-up by subject go through `find`, which asks for
 * the caller's rights itself. The routes under a profile id begin with `visit` and take their
 * places and events from its `standing()`, then only reshape them. Ages and recency come from the
 * ground's clock, so a moved clock changes the replies.
 */
import { numeral, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, route } from '../ground/router.ts'
import { BY_ID } from '../journey/store.ts'
import { createSkillsAccess, type Profile, type Rights } from './access.ts'
import { createHomePlan } from './home-plan.ts'
import { ageMonthsOf, DAY_MS, isSeen, overviewOf, type StepState } from './standing.ts'
import { sentenceOf } from './summaries.ts'
import { noProfile, PROFILE, visit } from './visit.ts'

const RECENT_MS = 14 * DAY_MS

/**
 * Only the start is matched, so a bare day passes as well as a full instant. `Date.parse` reads a
 * bare day as midnight UTC.
 */
const instant = text(/^\d{4}-\d\d-\d\d/, 'must be a day or an instant')

/**
 * `by` lands in one of two fields, depending on the status: a role under `confirmedRole` for an
 * achieved step, or in the `reportedBy` list for a reported one. An achievement set by 'system'
 * names no role. The typical age widens with the start: from 10 months it runs to ceil(12.5) + 2 =
 * 15, from 40 to 52.
 */
const describeState = ({ step, status, by, lastEventAt }: StepState) => ({
  key: step.key,
  label: step.label,
  branch: step.branch,
  title: step.title,
  sequence: step.sequence,
  kind: step.kind,
  status,
  confirmedRole: status === 'achieved' && by !== 'system' ? by : null,
  reportedBy: status === 'reported' ? [by] : [],
  lastEventAt: lastEventAt === null ? null : new Date(lastEventAt).toISOString(),
  typicalAge: { fromMonths: step.fromMonths, toMonths: Math.ceil(step.fromMonths * 1.25) + 2 },
})

/** The views of where a child stands. */
export function profileRoutes(ground: Ground) {
  const access = createSkillsAccess(ground)
  const homePlan = createHomePlan(ground)

  const describe = (profile: Profile, rights: Rights) => ({
    id: profile.id,
    displayName: profile.child.firstName,
    subjectRef: profile.childRef,
    ageMonths: ageMonthsOf(ground, profile),
    myRole: rights.role,
    myLevel: rights.level,
    myBranches: rights.branches,
  })

  // Rights are asked first, so without them no profile is looked up. A caller without rights and a
  // child without a profile both give an empty result: the list drops it, and the look-up by
  // subject throws the same `noProfile()` for either.
  function find(caller: Caller, childRef: string) {
    const rights = access.rightsOf(caller, childRef)
    const profile = rights && access.findProfile(childRef)
    return profile && describe(profile, rights)
  }

  return [
    route('GET', '/v1/profiles', { bearer: true }, ({ caller }) => ({
      items: access.childRefsOf(caller).flatMap((childRef) => find(caller, childRef) ?? []),
    })),

    route(
      'GET',
      '/v1/profiles/by-subject/:childRef',
      { bearer: true, params: { childRef: text(/^journey:./, 'must begin with journey:') } },
      ({ caller, params }) => {
        const profile = find(caller, params.childRef)
        if (!profile) throw noProfile()
        return profile
      },
    ),

    route('GET', PROFILE, BY_ID, ({ caller, params }) => {
      const at = visit(ground, caller, params.id)
      const { context, places } = at.standing()
      return { ...describe(at.profile, at.rights), context, branches: places.map(overviewOf) }
    }),

    route(
      'GET',
      `${PROFILE}/state`,
      { ...BY_ID, query: { branch: optional(text()), asOf: optional(instant) } },
      ({ caller, params, query: { branch, asOf } }) => {
        const at = visit(ground, caller, params.id)
        const { places } = at.standing(branch, asOf ? Date.parse(asOf) : undefined)
        return {
          asOf: asOf ?? new Date(ground.clock.now()).toISOString(),
          nodes: places.flatMap(({ states }) => states.map(describeState)),
        }
      },
    ),

    route('GET', `${PROFILE}/today`, BY_ID, ({ caller, params }) => {
      const at = visit(ground, caller, params.id)
      const { places, events } = at.standing()
      const since = ground.clock.now() - RECENT_MS
      const seen = places.flatMap(({ states }) => states.filter(isSeen))
      // Sorting on this number puts steps already emerging ahead of the rest. The sort is stable,
      // so steps that tie keep the order of their branches.
      const isBegun = ({ status }: StepState) => Number(status === 'emerging')
      return {
        practices: homePlan.seenBy(at),
        nextSteps: places
          .flatMap(({ next }) => next ?? [])
          .sort((a, b) => isBegun(b) - isBegun(a))
          .map(({ step, status }) => ({
            branchKey: step.branch,
            branchTitle: step.branchTitle,
            nodeKey: step.key,
            nodeTitle: step.title,
            status,
            familySummary: `در این پله، ${at.profile.child.firstName} ${step.does}.`,
          })),
        recentlyAchieved: seen
          .flatMap(({ step, status }) => {
            // A step can count as seen through an answer on a higher step or a starting question.
            // Without an 'assessed' event of its own it is left out here. The last such event
            // decides, and one exactly 14 days old still gets in.
            const event = events.findLast((e) => e.nodeKey === step.key && e.type === 'assessed')
            if (!event || event.at < since) return []
            const at = new Date(event.at).toISOString()
            const familySummary = sentenceOf(step, status)
            return { nodeKey: step.key, nodeTitle: step.title, at, familySummary }
          })
          .sort((a, b) => b.at.localeCompare(a.at)),
      }
    }),

    route(
      'GET',
      `${PROFILE}/roadmap`,
      { ...BY_ID, query: { horizonMonths: numeral(1, 241) } },
      ({ caller, params, query }) => {
        const { ageMonths, places } = visit(ground, caller, params.id).standing()
        const ahead = places
          .flatMap(({ ladder }) => ladder.filter(({ status }) => status === 'not_due'))
          .map(({ step }) => step)
          .filter(({ fromMonths }) => fromMonths <= ageMonths + query.horizonMonths)
        // Steps are grouped by the birthday they lead up to: 61 to 72 months round up to year 6,
        // and 73 to year 7. The set keeps one entry for a year, and the numeric sort is needed
        // because the default one compares text and would put 10 before 9.
        const years = [...new Set(ahead.map(({ fromMonths }) => Math.ceil(fromMonths / 12)))]
        const milestones = years
          .sort((a, b) => a - b)
          .map((year) => ({
            atMonths: year * 12,
            label: `${year.toLocaleString('fa')} سالگی`,
            steps: ahead
              .filter(({ fromMonths }) => Math.ceil(fromMonths / 12) === year)
              .map(({ key, title, branch, branchTitle }) => ({
                nodeKey: key,
                title,
                branch,
                branchTitle,
              })),
          }))
        return { ageMonths, milestones }
      },
    ),
  ]
}
