import { madeFrom, serverCodeOf, statusOf } from '#core/http/failure.ts'
import { isKeyOf } from '#lib/look-up.ts'

const SERVER_KEYS = {
  CARE_INVITE_NOT_FOUND: 'error.notFound',
  CARE_INVITE_NOT_OPEN: 'error.notOpen',
  CARE_CONNECTION_EXISTS: 'error.exists',
  CARE_CONNECTION_ENDED: 'error.ended',
  CARE_CONNECTION_NOT_FOUND: 'error.ended',
  CARE_SELF_CONNECTION: 'error.self',
  CARE_OWN_CHILD: 'error.ownChild',
  CARE_INVITE_ATTEMPTS: 'error.attempts',
  CARE_INVITE_OPEN_LIMIT: 'error.openLimit',
  WRONG_CONTEXT: 'error.wrongHome',
  PRACTITIONER_NOT_VERIFIED: 'error.notVerified',
} as const

/** What is said of each failure: keys of the `care` texts. */
const careErrorKeys = {
  ...SERVER_KEYS,
  CODE_USED: 'error.used',
  VALIDATION: 'error.validation',
  NOT_AVAILABLE: 'error.notAvailable',
  OFFLINE: 'error.offline',
  UNKNOWN: 'error.unknown',
} as const

/** What a family reads in their place: those texts speak to the practitioner as "you". */
const FAMILY_KEYS = {
  CODE_USED: 'error.usedFamily',
  CARE_OWN_CHILD: 'error.ownChildFamily',
  PRACTITIONER_NOT_VERIFIED: 'error.notVerifiedFamily',
} as const

export type CareErrorCode = keyof typeof careErrorKeys

type CareErrorKey =
  (typeof careErrorKeys)[CareErrorCode] | (typeof FAMILY_KEYS)[keyof typeof FAMILY_KEYS]

const BY_STATUS: Record<number, CareErrorCode> = {
  400: 'VALIDATION',
  404: 'NOT_AVAILABLE',
  429: 'CARE_INVITE_ATTEMPTS',
}

/** How every call about codes and connections fails. */
export class CareError extends Error {
  override name = 'CareError'
  readonly code: CareErrorCode

  constructor(code: CareErrorCode) {
    super(code)
    this.code = code
  }
}

export function toCareError(failure: unknown): CareError {
  if (failure instanceof CareError) return failure
  return madeFrom(failure, new CareError(codeOf(failure)))
}

function codeOf(failure: unknown): CareErrorCode {
  const status = statusOf(failure)
  if (status === null) return 'OFFLINE'
  const code = serverCodeOf(failure, ['messagePrefix', 'code'])
  if (isKeyOf(SERVER_KEYS, code)) return code
  return code === 'CONTEXT_REQUIRED' ? 'WRONG_CONTEXT' : (BY_STATUS[status] ?? 'UNKNOWN')
}

export function careErrorText(
  t: (key: CareErrorKey) => string,
  code: CareErrorCode,
  viewer: 'practitioner' | 'family' = 'practitioner',
): string {
  const isWordedForFamily = viewer === 'family' && isKeyOf(FAMILY_KEYS, code)
  return t(isWordedForFamily ? FAMILY_KEYS[code] : careErrorKeys[code])
}

export const careFailureText = (
  t: (key: CareErrorKey) => string,
  failure: unknown,
  viewer?: 'practitioner' | 'family',
): string => careErrorText(t, toCareError(failure).code, viewer)
