import { daysFromToday, formatDayMonth } from '#ui/time/format.ts'
import type { ConfirmRole, MapNode, NodeState, NodeStatus, PlanPractice } from '../api/records.ts'
import { GrowthPermissions, type GrowthPersona } from '../growth/permissions.ts'
import { isSeenStatus } from '../growth/status.ts'

const practicesShownFirst = 3

const homePracticesOf = ({ practices }: MapNode) =>
  practices.filter(({ setting }) => setting !== 'clinic')

/** The selected practice is never among those that "More" hides. */
export function practiceChoice(
  node: MapNode,
  entries: readonly Pick<PlanPractice, 'practiceKey'>[],
  picked: string | null,
  showsAll: boolean,
) {
  const practices = homePracticesOf(node)
  const wanted = [picked, ...entries.map(({ practiceKey }) => practiceKey)]
  const places = wanted.map((one) => practices.findIndex(({ key }) => key === one))
  const place = places.find((one) => one >= 0) ?? 0
  const shown =
    showsAll || place >= practicesShownFirst ? practices : practices.slice(0, practicesShownFirst)
  return { selected: practices[place], shown, hidden: practices.length - shown.length }
}

export type PracticeChoice = ReturnType<typeof practiceChoice>

/** What the sheet of a step offers to whoever is looking. */
export function stepOffers(
  persona: GrowthPersona,
  branch: string,
  node: MapNode,
  status: NodeStatus,
  isInPlan: boolean,
) {
  const rights = GrowthPermissions(persona, branch, node.confirm)
  const isRelevant = status !== 'not_applicable'
  const isDue = isRelevant && status !== 'not_due'
  return {
    reportSeen: rights.familyActions && isDue && !isSeenStatus(status),
    plan: rights.familyActions && isDue && (isInPlan || homePracticesOf(node).length > 0),
    confirm: rights.confirm && isDue && status !== 'achieved',
    assign: rights.assign && isRelevant && node.tools.length > 0,
    note: rights.note,
    /** Therapists confirm this step, but the access of this one does not reach that far. */
    isBeyondLevel:
      persona.persona === 'practitioner' &&
      node.confirm.includes('practitioner') &&
      !rights.confirm,
  }
}

export type StepOffers = ReturnType<typeof stepOffers>

export function confirmNoteKind(roles: readonly ConfirmRole[]) {
  if (roles.includes('guardian')) return 'family'
  return roles.includes('self') ? 'self' : 'therapist'
}

/** Who confirmed a step, as a practitioner is told. `override` is what their own write answered. */
export function confirmedByKind(
  step: Pick<NodeState, 'key' | 'confirmedRole'> | undefined,
  override: NodeStatus | null,
  mine: ReadonlySet<string>,
) {
  if (override === 'achieved') return 'you'
  if (step?.confirmedRole === 'practitioner') return mine.has(step.key) ? 'you' : 'practitioner'
  return step?.confirmedRole === 'guardian' || step?.confirmedRole === 'self' ? 'family' : 'any'
}

export function dayOfEntry(at: string, language: string, today: string, now = Date.now()): string {
  const day = formatDayMonth(at, language)
  return day && daysFromToday(at, now) === 0 ? today : day
}

const YOU_HAVE_SEEN = ': شما دیده\u200cاید.'

/** The service words its entries for the family: to a practitioner, "you" would be somebody else. */
export function rewordFamilySeen(summary: string, replacement: string): string {
  if (!summary.endsWith(YOU_HAVE_SEEN)) return summary
  return `${summary.slice(0, -YOU_HAVE_SEEN.length)}: ${replacement}`
}
