import type { PersonaCode } from '../ground/accounts.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { sendPush } from '../notifications/push.ts'

const LICENSED_PROFESSIONS = [
  'speech_therapist',
  'occupational_therapist',
  'physiotherapist',
  'psychologist',
]

export type Verdict = 'verified' | 'rejected'

const VERDICT_TEXTS = {
  verified: 'شمارهٔ شما تأیید شد.',
  rejected: 'شمارهٔ شما تأیید نشد.',
}

interface Licence {
  uid: string
  licenseNumber: string
  status: 'pending' | Verdict
  rejectionReason: string | null
}

export const licenceSchema = `
  CREATE TABLE licences (
    uid TEXT PRIMARY KEY, licenseNumber TEXT, status TEXT, rejectionReason TEXT
  ) STRICT;
`

function refuse(status: 409 | 422, code: string, message: string): never {
  throw new Refusal(status, message, { code })
}

const licenceOf = ({ db }: Ground, uid: string) =>
  db.get<Licence>('SELECT * FROM licences WHERE uid = ?', uid)

/** The accounts whose number waits for a verdict. */
export const licencesUnderReview = ({ db }: Ground): string[] =>
  db.all<Licence>("SELECT * FROM licences WHERE status = 'pending'").map(({ uid }) => uid)

export function reviewLicence(
  ground: Ground,
  uid: string,
  verdict: Verdict,
  reason?: string,
): void {
  const changed = ground.db.run(
    'UPDATE licences SET status = ?, rejectionReason = ? WHERE uid = ?',
    verdict,
    reason ?? null,
    uid,
  )
  if (changed === 0) throw new Error(`The account ${uid} has sent no number`)
  sendPush(ground, uid, {
    title: 'بررسی اطلاعات کاربر',
    body: VERDICT_TEXTS[verdict],
    data: { type: `account.practitioner_${verdict}`, url: '/practitioner', apc: 'practitioner' },
  })
}

/** Practitioners exist only where growth paths do. */
export function checkPersonaOffered({ settings }: Ground, persona: PersonaCode): void {
  if (persona === 'practitioner' && !settings.switches.skills) {
    throw new Refusal(404, 'Not offered here', { code: 'PERSONA_NOT_AVAILABLE' })
  }
}

/** Whether a register could know this number for this profession. */
export function checkLicence(profession: string | undefined, number: string | undefined): void {
  if (!profession || !LICENSED_PROFESSIONS.includes(profession)) {
    refuse(422, 'PRACTITIONER_PROFESSION_NOT_ELIGIBLE', 'No register holds this profession')
  }
  if (!number) refuse(422, 'PRACTITIONER_LICENSE_REQUIRED', 'A number is needed')
  if (!/^\d{2,8}$/.test(number)) {
    refuse(422, 'PRACTITIONER_LICENSE_INVALID', 'A number has 2 to 8 digits')
  }
}

/** Makes an account a practitioner's, and sends its number to be checked where one is needed. */
export function beginPractice(
  ground: Ground,
  uid: string,
  profession: string | undefined,
  licenseNumber: string | undefined,
): void {
  ground.accounts.hold(uid, 'practitioner')
  ground.accounts.change(uid, { profession: profession ?? null })
  if (licenseNumber) {
    const sent: Licence = { uid, licenseNumber, status: 'pending', rejectionReason: null }
    ground.db.put('licences', { ...sent })
  }
}

export function submitLicence(
  ground: Ground,
  uid: string,
  profession: string,
  number: string,
): void {
  if (!ground.settings.licenceRequired) {
    refuse(409, 'PRACTITIONER_LICENSE_NOT_REQUIRED', 'No number is needed here')
  }
  if (licenceOf(ground, uid)?.status === 'verified') {
    refuse(409, 'PRACTITIONER_LICENSE_ALREADY_VERIFIED', 'The number is verified already')
  }
  checkLicence(profession, number)
  beginPractice(ground, uid, profession, number)
}

/** Where a number is needed, a profession changes only together with its number. */
export function refuseLockedProfession({ settings }: Ground): void {
  if (settings.licenceRequired) {
    refuse(409, 'PRACTITIONER_PROFESSION_LOCKED', 'Send the number of the new profession')
  }
}

export function verificationOf(ground: Ground, uid: string) {
  const licence = licenceOf(ground, uid)
  return {
    required: ground.settings.licenceRequired,
    status: licence?.status ?? 'not_submitted',
    source: licence?.status === 'verified' ? 'license' : null,
    licenseNumber: licence?.licenseNumber ?? null,
    rejectionReason: licence?.rejectionReason ?? null,
  }
}
