/*
 * Keeps centres, patients, connections, invitations and requests in record tables and holds the
 * moves between them. Routes, driver and seed each create a store of their own over the same
 * ground, and meet in its database. A request becomes a connection through grant, which settles
 * it, picks a patient record and calls connect; an accepted invitation goes to connect directly.
 * Running out is never written to a row by these methods but worked out from the clock on reading.
 */
import type { Ground } from '../ground/ground.ts'
import { recordsIn, recordTables } from '../ground/records.ts'
import { type Caller, Refusal } from '../ground/router.ts'
import { createJourneyStore } from '../journey/store.ts'
import { DAY_MS, iso, TEHRAN } from './calendar.ts'

/**
 * An invitation or request made on 1 March runs out on 15 March at the same time of day.
 */
const OPEN_FOR_MS = 14 * DAY_MS

/**
 * These names must match the ones given to recordsIn below.
 */
export const centresSchema = recordTables(
  'centres',
  'patients',
  'centreConnections',
  'centreInvitations',
  'centreRequests',
  'unverifiedPhones',
)

interface Profile {
  address?: string
  contactPhone?: string
  contactEmail?: string
  about?: string
  website?: string
  instagram?: string
  logo?: { url: string; width: number; height: number }
}

export interface Centre {
  id: string
  name: string
  timezone: string
  isActive: boolean
  /** Families find it, and may ask it to connect. */
  isListed: boolean
  /** Null while it has told the directory nothing. */
  profile: Profile | null
}

/** A child as one centre knows it. */
export interface Patient {
  id: string
  clinicId: string
  firstName: string
  lastName: string
  /** A guest is not. */
  registered: boolean
}

interface Between {
  id: string
  uid: string
  clinicId: string
}

/**
 * Live for as long as endedAt is unset. Ending keeps the row, so a family may have several
 * connections to one centre over time.
 */
export interface Connection extends Between {
  patientRef: string
  acceptedAt: string
  endedAt?: string
  endedReason?: 'ended_by_family' | 'ended_by_clinic'
}

interface Expiring extends Between {
  createdAt: string
  expiresAt: string
}

/**
 * There is no status for having run out: such an invitation still says "pending", so hasExpired
 * must be asked as well.
 */
export interface Invitation extends Expiring {
  patientRef: string
  status: 'pending' | 'accepted' | 'declined'
  note?: string
  declined?: { reason: string; note?: string }
}

/**
 * statusOf supplies "expired", and connect sets "superseded" when the pair got connected while the
 * request was waiting.
 */
export interface CentreRequest extends Expiring {
  status: 'pending' | 'accepted' | 'declined' | 'expired' | 'withdrawn' | 'superseded'
  message?: string
  decidedAt?: string
}

/** Also said of another family's things: that they exist is nobody else's business. */
export const notFound = (code = 'NOT_FOUND') =>
  new Refusal(404, 'There is nothing of this id', { code })

/**
 * Both the persona check and the way to the uid, so code that takes the uid from here cannot
 * forget the check.
 */
export function familyOf({ uid, apc }: Caller): string {
  if (apc !== 'family') throw new Refusal(403, 'This is for families', { code: 'FAMILY_ONLY' })
  return uid
}

/** The centres, their patients, and which family is connected to which. */
export function createCentreStore(ground: Ground) {
  const { db, clock, random } = ground
  const centres = recordsIn<Centre>(db, 'centres')
  const patients = recordsIn<Patient>(db, 'patients')
  const connections = recordsIn<Connection>(db, 'centreConnections')
  const invitations = recordsIn<Invitation>(db, 'centreInvitations')
  const requests = recordsIn<CentreRequest>(db, 'centreRequests')
  const now = () => iso(clock.now())

  // The very instant of expiresAt counts as expired; the driver relies on this when it sets
  // expiresAt to the present.
  const hasExpired = ({ expiresAt }: Expiring) => Date.parse(expiresAt) <= clock.now()

  const statusOf = (request: CentreRequest) =>
    request.status === 'pending' && hasExpired(request) ? 'expired' : request.status

  // Uses the computed status, so a request that has run out does not keep the family from asking
  // again.
  const pendingRequests = (uid: string, clinicId: string) =>
    requests.where(
      (one) => one.uid === uid && one.clinicId === clinicId && statusOf(one) === 'pending',
    )

  // Writes over whatever status stood there, so the caller has to make sure first that the request
  // is still pending.
  const settle = (id: string, status: CentreRequest['status']) =>
    requests.change(id, { status, decidedAt: now() })

  // A missing createdAt arrives as undefined and takes the default. Expiry counts from createdAt,
  // so a row dated 3 days back has 11 days left.
  const opened = (createdAt = now()) => ({
    id: random.id(),
    status: 'pending' as const,
    createdAt,
    expiresAt: iso(Date.parse(createdAt) + OPEN_FOR_MS),
  })

  const admit = (clinicId: string, given: Partial<Patient> = {}) =>
    patients.put({
      id: random.id(),
      clinicId,
      firstName: '',
      lastName: '',
      registered: true,
      ...given,
    })

  /** Takes in the account's child, or one of the account's surname where it has entered none. */
  function admitChildOf(uid: string, clinicId: string, given: Partial<Patient> = {}): Patient {
    // With no child entered, the account's surname goes with a fixed first name, so the centre
    // still gets a record with a name.
    const child = createJourneyStore(ground).childOf(uid)
    const { firstName, lastName } = child ?? { ...ground.accounts.find(uid), firstName: 'باران' }
    return admit(clinicId, { firstName, lastName, ...given })
  }

  // Closes what the new connection makes pointless: a family that asked a centre and then accepts
  // its invitation has no request left waiting there.
  function connect(uid: string, { id: patientRef, clinicId }: Patient, acceptedAt = now()) {
    for (const { id } of pendingRequests(uid, clinicId)) settle(id, 'superseded')
    return connections.put({ id: random.id(), uid, clinicId, patientRef, acceptedAt })
  }

  return {
    centres,
    patients,
    connections,
    invitations,
    requests,
    unverifiedPhones: recordsIn<{ id: string }>(db, 'unverifiedPhones'),
    hasExpired,
    statusOf,
    pendingRequests,
    settle,
    admit,
    admitChildOf,
    connect,

    addCentre: (given: Partial<Centre> & { name: string }) =>
      centres.put({
        id: given.id ?? random.id(),
        timezone: TEHRAN,
        isActive: true,
        isListed: true,
        profile: null,
        ...given,
      }),

    end: (id: string, endedReason: Connection['endedReason'], endedAt = now()) =>
      connections.change(id, { endedAt, endedReason }),

    // The given fields come last and win, but createdAt also goes to opened, so that the expiry
    // moves with it unless expiresAt is given too.
    invite: (uid: string, { id: patientRef, clinicId }: Patient, given: Partial<Invitation> = {}) =>
      invitations.put({ ...opened(given.createdAt), uid, clinicId, patientRef, ...given }),

    ask: (uid: string, clinicId: string, given: Partial<CentreRequest> = {}) =>
      requests.put({ ...opened(given.createdAt), uid, clinicId, ...given }),

    grant(requestId: string): Connection {
      // Settled before connecting, since connect marks the requests still pending as superseded,
      // and this one would be among them.
      const { uid, clinicId } = settle(requestId, 'accepted')
      // Ended connections count as well, so a family that comes back gets the record it had and
      // not a second one for the same child. With several, the first one found decides.
      const known = connections.where((one) => one.uid === uid && one.clinicId === clinicId)[0]
      return connect(uid, known ? patients.get(known.patientRef) : admitChildOf(uid, clinicId))
    },

    /** The connection that counts between a family and a patient: the live one, else the last. */
    linkOf(uid: string, patientRef: string): Connection | undefined {
      // Several rows can match when a family has left and come back. With none, the result is
      // undefined.
      const all = connections.where((one) => one.uid === uid && one.patientRef === patientRef)
      return all.find(({ endedAt }) => !endedAt) ?? all.at(-1)
    },
  }
}
