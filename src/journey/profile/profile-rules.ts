import type { MedicationStatus, OverviewSection, ProfileOverview } from '#account/child/records.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { growthView } from '#skills/growth/query.ts'

export const carerView = 'carer'
export const careHistoryView = 'care-history'
export const therapistsView = 'therapists'

/** The view to draw. Null also for one that is unknown or not offered: the page goes on as without one. */
export function viewInForce(
  query: URLSearchParams,
  defaultView?: string,
  on: Pick<typeof featureFlags, 'skills' | 'lumeth'> = featureFlags,
) {
  const asked = query.get('view') ?? (query.has('section') ? undefined : defaultView)
  const offered = [
    carerView,
    on.lumeth() && careHistoryView,
    on.skills() && growthView,
    on.skills() && therapistsView,
  ]
  return asked && offered.includes(asked) ? asked : null
}

export const takesNoMedication = (section: OverviewSection, status?: MedicationStatus) =>
  section.key === 'medication' && status?.takesMedication === false

export function isSectionAnswered(section: OverviewSection, status?: MedicationStatus): boolean {
  return section.answered ?? (takesNoMedication(section, status) || section.itemCount > 0)
}

export function coverageOf({ coverage, sections }: ProfileOverview, status?: MedicationStatus) {
  const filled =
    coverage.sectionsAnswered ??
    sections.filter((section) => isSectionAnswered(section, status)).length
  return { filled, total: coverage.sectionsTotal }
}
