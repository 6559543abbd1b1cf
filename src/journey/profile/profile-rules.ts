import type { MedicationStatus, OverviewSection, ProfileOverview } from '#account/child/records.ts'

export const carerView = 'carer'
export const careHistoryView = 'care-history'
export const growthView = 'growth'
export const therapistsView = 'therapists'

export function viewInForce(query: URLSearchParams, defaultView?: string): string | undefined {
  return query.get('view') ?? (query.has('section') ? undefined : defaultView)
}

/** The whole query of the growth path: one branch, or the map of all. */
export const growthQuery = (branch?: string | null): Record<string, string> =>
  branch ? { view: growthView, tab: 'branch', branch } : { view: growthView, tab: 'map' }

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
