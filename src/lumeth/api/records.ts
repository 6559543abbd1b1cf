export const CARE_WINDOW_STATUSES = [
  'requested',
  'accepted',
  'awaiting_payment',
  'confirmed',
  'in_progress',
  'completed_pending',
  'completed',
  'declined',
  'cancelled',
  'refunded',
  'disputed',
] as const
export type CareWindowStatus = (typeof CARE_WINDOW_STATUSES)[number]

export const HOST_DAYS = ['sat', 'sun', 'mon', 'tue', 'wed', 'thu', 'fri'] as const
type HostDay = (typeof HOST_DAYS)[number]

/** What a host can tick. A listing keeps whatever else the service has in these lists. */
export const HOST_HANDLE_KEYS = [
  'non_verbal',
  'toileting',
  'meltdowns',
  'medication_times',
  'very_active',
  'seizures',
] as const

export const COMPLETED_BY_VALUES = ['seeker', 'host', 'system'] as const

export const OPT_IN_MISSING_KEYS = ['age', 'talks_understands', 'bothers', 'location'] as const
export type MissingFact = (typeof OPT_IN_MISSING_KEYS)[number]

/** Nearest first. */
export const DISTANCE_BANDS = ['same_neighbourhood', 'under_3km', 'under_8km', 'same_city'] as const
type DistanceBand = (typeof DISTANCE_BANDS)[number]

export interface LumethOptIn {
  enabled: boolean
  consentAt: string | null
  /** Other families see this one. */
  listed: boolean
  missing: MissingFact[]
}

export interface MapPoint {
  lat: number
  lng: number
}

export interface Neighbourhood extends MapPoint {
  key: string
  name: string
}

export type LocationChoice = { neighbourhoodKey: string } | MapPoint

export interface PersonLocation {
  neighbourhood: string
  city: string
  /** The service keeps a rounded point only. */
  gridLat: number | null
  gridLng: number | null
}

export interface HostPrice {
  kind: 'free' | 'hourly' | 'negotiable'
  amountToman: number | null
}

export interface HostRating {
  avg: number
  count: number
}

export interface VerifiedBadges {
  identity: boolean
  credential: boolean
}

export interface NearbyCard {
  personId: string
  parentUid: string
  parentName: string
  parentAvatarRef: string | null
  distanceBand: DistanceBand
  ageBand: string
  sex: 'girl' | 'boy'
  reasons: string[]
  host: {
    price: HostPrice
    rating: HostRating
    verified: VerifiedBadges
    hostedCount: number
  } | null
  connection: 'none' | 'requested' | 'incoming' | 'connected'
  connectionId: string | null
}

export interface NearbyResult {
  radiusKm: number
  /** Few families are close, so the service has looked further. */
  widened: boolean
  cards: NearbyCard[]
}

export interface ConnectionRequestResult {
  id: string
  status: string
}

export interface LumethConnection {
  id: string
  /** The other family's child. */
  personId: string
  direction: 'incoming' | 'outgoing'
  /** The status as it was sent: the service has two words for each. */
  status: string
  at: string
}

interface SharedPerson {
  firstName: string
  ageBand: string | null
  sex: 'girl' | 'boy' | null
}

interface ProfileSectionItem {
  /** The key in the journey's catalogue; null for a family's own words. */
  choiceKey: string | null
  label: string
  value: string
}

export interface ProfileSection {
  key: string
  items: ProfileSectionItem[]
}

export interface ProfilePhoto {
  id: string
  photoRef: string
  isMain: boolean
}

export interface SharedProfile {
  person: SharedPerson
  sections: ProfileSection[]
  photos: ProfilePhoto[]
}

/** What a host writes. */
export interface HostListingFields {
  whoIsHome: { adults: string; otherChildren: { age: number }[]; pets: string }
  home: {
    sizeM2: number | null
    floor: number | null
    lift: boolean
    yard: boolean
    stairs: boolean
    streetNoise: 'quiet' | 'busy' | null
    calmRoom: boolean
    /** Attachment ids. */
    photoRefs: string[]
  }
  availability: {
    days: HostDay[]
    /** "HH:MM" */
    from: string
    to: string
    maxHours: number | null
    maxChildren: number | null
  }
  experience: {
    yearsWithAutisticChild: number | null
    ownChildAge: number | null
    jobOrTraining: string
  }
  education: string
  canHandle: string[]
  cannotHandle: string[]
  price: HostPrice
  about: string
  listingPaused: boolean
}

export interface HostListing extends HostListingFields {
  complete: boolean
  verified: VerifiedBadges
}

export interface HostReview {
  id: string
  text: string
  at: string
  stars: number
  reply: { text: string; at: string } | null
  fromUid: string | null
}

/** A host as families see them. */
export interface HostProfile extends Omit<HostListing, 'whoIsHome'> {
  whoIsHome: Omit<HostListing['whoIsHome'], 'adults'> & { adults?: string }
  uid: string
  name: string
  avatarRef: string | null
  rating: HostRating
  reviews: HostReview[]
  hostedCount: number
}

export interface HostVerification {
  id: string
  kind: 'identity' | 'credential'
  state: 'pending' | 'verified' | 'rejected'
  /** Why it was rejected. */
  reason: string | null
  decidedAt: string | null
  discretionary: boolean
}

/** The seeker is the family whose child is looked after. */
export type CareSide = 'seeker' | 'host'

export type CareVerb = 'accept' | 'decline' | 'cancel' | 'complete' | 'confirm'

interface CarePayment {
  holdId: string | null
  status: string | null
  /** The address as it was sent: `safeHttpUrl` makes a link of it. */
  paymentUrl: string | null
}

export interface HandoverState {
  arrivalReportedAt: string | null
  arrivalConfirmedAt: string | null
  arrivalUnconfirmed: boolean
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

export interface CareWindow extends CareRequest {
  id: string
  status: CareWindowStatus
  role: CareSide | null
  hostName: string
  seekerUid: string
  seekerName: string
  personName: string
  /** Null until a host with a negotiable price has named one. */
  priceToman: number | null
  /** The care group's chat. */
  conversationRef: string | null
  payment: CarePayment | null
  /** The user ids of those who have marked it as done. */
  completedBy: string[]
  ratings: { mine: boolean; theirs: boolean }
  handover: HandoverState
}

export type CareRequestResult = Pick<CareWindow, 'id' | 'status' | 'priceToman'>

export interface CareHistoryEntry {
  windowId: string
  startsAt: string
  endsAt: string
  status: CareWindowStatus
  hostUid: string
  hostName: string | null
  priceToman: number | null
  arrivalReportedAt: string | null
  arrivalConfirmedAt: string | null
  completedAt: string | null
  completedBy: (typeof COMPLETED_BY_VALUES)[number] | null
}

export interface CompatibilityNote {
  key: string
  params: Record<string, string | number | string[]>
}

export interface MedicationTime {
  name: string
  times: string[]
  asNeeded: boolean
}

/** "unshared": the family keeps it from this host. No service says so. */
export type MedicationStatus = 'listed' | 'none_declared' | 'unknown' | 'unshared'

/** What a host reads about the child during a window. */
export interface CareCard extends SharedProfile {
  medicationTimes: MedicationTime[]
  medicationStatus: MedicationStatus
  medicationStatusAt: string | null
  emergencyContact: string | null
}
