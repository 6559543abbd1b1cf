import type { MedicationStatus, OverviewSection, ProfileOverview } from '#account/child/records.ts'
import { growthView } from '#skills/growth/query.ts'
import type { JourneySlots } from '../slots.ts'

export const carerView = 'carer'
export const careHistoryView = 'care-history'
export const therapistsView = 'therapists'

/** Null also for a view that is unknown or not offered: the page then goes on as without one. */
export function viewInForce(query: URLSearchParams, slots: JourneySlots, defaultView?: string) {
  const asked = query.get('view') ?? (query.has('section') ? undefined : defaultView)
  const offered = [
    carerView,
    slots.careHistory && careHistoryView,
    slots.GrowthPathPage && growthView,
    slots.TherapistsScreen && therapistsView,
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
