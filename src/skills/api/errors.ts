import { AnswerError, isFinalStatus, madeFrom, serverCodeOf, statusOf } from '#core/http/failure.ts'

/** An answer of the skills service that was no success. */
export class SkillsApiError extends AnswerError {
  override name = 'SkillsApiError'
}

/** A failure without an answer stays what it is. */
export function toSkillsApiError(failure: unknown): unknown {
  const status = statusOf(failure)
  if (status === null) return failure
  return madeFrom(failure, new SkillsApiError(status, serverCodeOf(failure) ?? `HTTP_${status}`))
}

/** Whether asking again at once may help. It does not say whether a write has arrived. */
export function isRetryableSkillsError(failure: unknown): boolean {
  return !isFinalStatus(failure instanceof SkillsApiError ? failure.status : statusOf(failure))
}

/** Whoever is refused one branch still has the profile. */
export function isProfileInaccessible(failure: unknown): boolean {
  if (!(failure instanceof SkillsApiError)) return false
  const { status, code } = failure
  return status === 404 || (status === 403 && code !== 'PROFILE_BRANCH_NOT_GRANTED')
}
