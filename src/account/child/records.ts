import type * as read from './normalise.ts'

export { TALKS_VALUES } from './normalise.ts'

/** How a child is named to the uploads, the skills service and the care team. */
export type ChildRef = `journey:${string}`

/** Nothing is encoded here: whoever puts the reference into a path encodes it there. */
export const childRefFor = (personId: string): ChildRef => `journey:${personId}`

/** The service refuses one more. */
export const maxPersonPhotos = 10

// What the service answers. The fields are where they are read.

/** Only the list of one's own persons tells the capacity. */
export type Person = ReturnType<typeof read.normalisePerson> &
  Partial<ReturnType<typeof read.normaliseOwnPerson>>
export type PersonPhoto = ReturnType<typeof read.normalisePersonPhoto>

export type ProfileOverview = ReturnType<typeof read.normaliseOverview>
export type OverviewSection = ProfileOverview['sections'][number]
export type CatalogueChoice = OverviewSection['catalog'][number]
export type Abilities = ProfileOverview['abilities']
export type Talks = NonNullable<Abilities['talks']>

export type ProfileItem = ReturnType<typeof read.normaliseProfileItem>
export type Author = NonNullable<ProfileItem['provenance']['authorDisplay']>
export type ItemHistory = ReturnType<typeof read.normaliseItemHistory>
export type FactSuggestion = ReturnType<typeof read.normaliseSuggestion>

export type Medication = ReturnType<typeof read.normaliseMedication>
export type MedicationReminder = ReturnType<typeof read.normaliseReminder>
export type MedicationStatus = ReturnType<typeof read.normaliseMedicationStatus>
export type MedicationRecognition = ReturnType<typeof read.normaliseRecognition>
export type MedicationCandidate = MedicationRecognition['candidates'][number]

export type Factsheet = ReturnType<typeof read.normaliseFactsheet>
export type FactsheetSection = Factsheet['sections'][number]
export type FactsheetItem = FactsheetSection['items'][number]
export type FactsheetMedication = Factsheet['current']['medications'][number]
export type Dose = NonNullable<FactsheetMedication['schedule']>

// What the client sends.

export interface NewPerson {
  firstName: string
  lastName: string
  /** "YYYY-MM-DD". */
  dateOfBirth: string
  sex: 'boy' | 'girl'
}

export type PersonChanges = Partial<Omit<NewPerson, 'sex'>>

export type NewProfileItem =
  { sectionKey: string; choiceKey: string } | { sectionKey: string; label: string; value: string }

export interface NewSchedule extends Dose {
  timezone: string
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
