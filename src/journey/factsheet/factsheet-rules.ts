import type { Factsheet, FactsheetSection } from '#account/child/records.ts'

export type FactsheetMode = 'current' | 'preview'

/** What somebody who stands in for the family needs most. */
const IMPORTANT_FACTSHEET_SECTIONS = ['calms', 'day_and_night', 'watch_out', 'does_alone']

export const isEmptySection = ({ items }: FactsheetSection) => items.length === 0

/** A section that the sheet does not hold at all has no place to lead to, and is not counted. */
export const emptyImportantSections = (sections: readonly FactsheetSection[]) =>
  IMPORTANT_FACTSHEET_SECTIONS.filter((key) =>
    sections.some((section) => section.key === key && isEmptySection(section)),
  )

/** A sheet is not empty if it only says that the child takes no medicine. */
export const isEmptySheet = ({ sections, current, medicationStatus }: Factsheet) =>
  sections.every(isEmptySection) &&
  current.medications.length === 0 &&
  medicationStatus !== 'none_declared'
