import type * as read from './normalise.ts'

export { DISTANCE_BANDS, HOST_DAYS } from './normalise.ts'

/** What a host can tick. A listing keeps whatever else the service has in these lists. */
export const HOST_HANDLE_KEYS = [
  'non_verbal',
  'toileting',
  'meltdowns',
  'medication_times',
  'very_active',
  'seizures',
] as const

// What the service answers. The fields are where they are read.

export type LumethOptIn = ReturnType<typeof read.normaliseOptIn>
export type MissingFact = LumethOptIn['missing'][number]
export type Neighbourhood = NonNullable<ReturnType<typeof read.normaliseNeighbourhood>>
export type NearbyCard = ReturnType<typeof read.normaliseCard>
export type LumethConnection = ReturnType<typeof read.normaliseConnection>
type SharedProfile = ReturnType<typeof read.normaliseSharedProfile>
export type ProfileSection = SharedProfile['sections'][number]

export type HostListing = ReturnType<typeof read.normaliseListing>
export type HostPrice = HostListing['price']
export type VerifiedBadges = HostListing['verified']
export type HostProfile = ReturnType<typeof read.normaliseHost>
export type HostReview = HostProfile['reviews'][number]
export type HostVerification = ReturnType<typeof read.normaliseVerification>

export type CareWindow = ReturnType<typeof read.normaliseWindow>
export type CareWindowStatus = CareWindow['status']
/** The seeker is the family whose child is looked after. */
export type CareSide = NonNullable<CareWindow['role']>
export type HandoverState = CareWindow['handover']
export type CareHistoryEntry = ReturnType<typeof read.normaliseHistoryEntry>
export type CompatibilityNote = ReturnType<typeof read.normaliseNote>

/** "unshared": the family keeps it from this host. No service says so. */
export type MedicationStatus = 'listed' | 'none_declared' | 'unknown' | 'unshared'

/**
 * What a host reads about the child during a window. Its reader asks a rule that itself needs these
 * records, so the type cannot come from there.
 */
export interface CareCard extends SharedProfile {
  medicationTimes: { name: string; times: string[]; asNeeded: boolean }[]
  medicationStatus: MedicationStatus
  medicationStatusAt: string | null
  emergencyContact: string | null
}

// What the client sends.

export interface MapPoint {
  lat: number
  lng: number
}

export type LocationChoice = { neighbourhoodKey: string } | MapPoint

/** What a host writes. A text in place of a number is none that can be read: the form keeps it, and does not send it. */
export interface HostListingFields {
  whoIsHome: { adults: string; otherChildren: { age: number | string }[]; pets: string }
  home: {
    sizeM2: number | string | null
    floor: number | string | null
    lift: boolean
    yard: boolean
    stairs: boolean
    streetNoise: 'quiet' | 'busy' | null
    calmRoom: boolean
    /** Attachment ids. */
    photoRefs: string[]
  }
  availability: {
    days: (typeof read.HOST_DAYS)[number][]
    /** "HH:MM" */
    from: string
    to: string
    maxHours: number | string | null
    maxChildren: number | string | null
  }
  experience: {
    yearsWithAutisticChild: number | string | null
    ownChildAge: number | string | null
    jobOrTraining: string
  }
  education: string
  canHandle: string[]
  cannotHandle: string[]
  price: { kind: HostPrice['kind']; amountToman: number | string | null }
  about: string
  listingPaused: boolean
}

export interface CareRequest {
  hostUid: string
  personId: string
  startsAt: string
  endsAt: string
  note: string
  /** The sections of the child's profile that the host may read. */
  sections: string[]
}

export type CareVerb = 'accept' | 'decline' | 'cancel' | 'complete' | 'confirm'
