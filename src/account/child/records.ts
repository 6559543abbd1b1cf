/** How a child is named to the uploads, the skills service and the care team. */
export type ChildRef = `journey:${string}`

/** Nothing is encoded here: whoever puts the reference into a path encodes it there. */
export const childRefFor = (personId: string): ChildRef => `journey:${personId}`

/** How a child talks, in the order of the answers on screen. */
export const TALKS_VALUES = ['sentences', 'few_words', 'no_words'] as const
export const HELP_NEEDED_VALUES = ['little', 'a_lot', 'always'] as const

/** The service refuses one more. */
export const maxPersonPhotos = 10

export type Talks = (typeof TALKS_VALUES)[number]

export interface NewPerson {
  firstName: string
  lastName: string
  /** "YYYY-MM-DD". */
  dateOfBirth: string
  sex: 'boy' | 'girl'
}

export type PersonChanges = Partial<Omit<NewPerson, 'sex'>>

export interface Person {
  id: string
  firstName: string
  lastName: string
  preferredName: string | null
  /** Its first ten characters are the day; a time may follow. */
  dateOfBirth: string | null
  ageYears: number | null
  sex: 'boy' | 'girl'
  /** Only in the list of one's own persons. */
  capacity?: 'guardian' | 'self' | null
}

export interface Abilities {
  talks: Talks | null
  helpNeeded: (typeof HELP_NEEDED_VALUES)[number] | null
  recordedAt: string | null
  talksRecordedBy?: 'skills' | 'family'
}

export interface Author {
  name: string
  role: string
}

interface ItemProvenance {
  recordedAt: string
  authorRef: string
  authorDisplay: Author | null
}

/** One fact in a section. */
export interface ProfileItem {
  id: string
  sectionKey: string
  /** Null for what the family said in its own words. */
  choiceKey: string | null
  label: string
  value: string
  effectiveFrom: string
  source: 'family' | 'center' | 'skills'
  provenance: ItemProvenance
}

export type NewProfileItem =
  { sectionKey: string; choiceKey: string } | { sectionKey: string; label: string; value: string }

interface SectionGroup {
  key: string
  singleSelect: boolean
  fromAgeYears: number | null
}

export interface CatalogueChoice {
  key: string
  group: string | null
  excludes?: string[]
  retired?: true
  mergedInto?: string
}

export interface OverviewSection {
  key: string
  /** The service's own title, for a section that our texts do not know. */
  name: string
  orderIndex: number
  itemCount: number
  exclusiveGroups: boolean
  groups?: SectionGroup[]
  answered?: boolean
  catalog: CatalogueChoice[]
}

interface ProfileCoverage {
  sectionsWithItems: number
  sectionsTotal: number
  sectionsAnswered?: number
  note: string
}

export interface ProfileOverview {
  sections: OverviewSection[]
  abilities: Abilities
  coverage: ProfileCoverage
}

export interface ItemHistory {
  current: ProfileItem
  previous: {
    label: string
    value: string
    effectiveFrom: string
    effectiveTo: string
    recordedBy: string
  }[]
}

export interface FactSuggestion {
  id: string
  sectionKey: string
  label: string
  value: string
  entryId: string | null
}

export interface MedicationCandidate {
  name: string
  strength: string | null
  form: string | null
  tier: 'confident' | 'uncertain'
  reason: string
}

export interface MedicationRecognition {
  outcome: 'confident' | 'uncertain' | 'several' | 'unreadable'
  photoRef: string
  stored: boolean
  candidates: MedicationCandidate[]
}

export interface Dose {
  amountPerDose: string
  frequency: string
  /** Such as "08:00", on a clock of 24 hours. */
  times: string[]
}

export interface NewSchedule extends Dose {
  timezone: string
}

export interface MedicationSchedule extends NewSchedule {
  id: string
  effectiveFrom: string
  supersededAt: string | null
}

export interface NewMedication {
  name: string
  strength?: string
  form?: string
  photoRef?: string
  startedAt: string
  asNeeded?: true
  ongoing?: true
  note?: string
  schedule?: NewSchedule
}

/** An empty text clears the strength or the note. */
export type MedicationChanges = Pick<Partial<NewMedication>, 'name' | 'strength' | 'note'>

export interface Medication {
  id: string
  name: string
  strength: string | null
  form: string | null
  photoRef: string | null
  state: 'active' | 'paused' | 'stopped'
  startedAt: string
  endedAt: string | null
  asNeeded: boolean
  note: string | null
  source: 'family' | 'center'
  currentSchedule: MedicationSchedule | null
  supersededSchedules: MedicationSchedule[]
  reminder: { enabled: boolean; hasPendingSchedule: boolean }
}

export interface MedicationReminder {
  enabled: boolean
  /** The dose has changed, and the reminder stays on the old times until the family moves it. */
  followingSupersededSchedule: boolean
  following: { id: string; times: string[] } | null
  pending: { id: string; times: string[] } | null
}

export interface MedicationStatus {
  /** False once the family has said that there is none; never true. */
  takesMedication: false | null
  declaredAt: string | null
  declaredBy: string | null
}

export interface FactsheetItem {
  choiceKey: string | null
  label: string
  value: string
  since: string
  source: 'family' | 'center'
  author: Author | null
}

export interface FactsheetSection {
  key: string
  name: string
  items: FactsheetItem[]
}

export interface FactsheetMedication {
  name: string
  strength: string | null
  /** Whatever the service says: not only the states of a `Medication`. */
  state: string
  schedule: Dose | null
}

export interface Factsheet {
  medicationStatus: 'listed' | 'none_declared' | 'unknown'
  medicationStatusAt: string | null
  person: { firstName: string; preferredName: string | null }
  sections: FactsheetSection[]
  current: { medications: FactsheetMedication[] }
  generatedAt: string
  preview?: true
}

export interface PersonPhoto {
  id: string
  photoRef: string
  addedAt: string
  isMain: boolean
  orderIndex: number
}
