import {
  isTransientAuthError,
  QuorelAuthError,
  WrongAccountTypeError,
} from '#core/session/auth-errors.ts'

export type CodeState =
  'wrong' | 'expired' | 'blocked' | 'cooldown' | 'window' | 'network' | 'accountType'

/** What went wrong: something with a text of our own, or a sentence that the service wrote. */
export type SignInFault<Known> = Known | { message: string }

/**
 * Why no further code is sent for a while, or none accepted. The service tells its three limits apart
 * only in words.
 */
export function throttleOf(error: unknown): CodeState | null {
  if (!(error instanceof QuorelAuthError) || error.status !== 429) return null
  const words = error.message.toLowerCase()
  if (words.includes('just sent')) return 'cooldown'
  return words.includes('too many codes') ? 'window' : 'blocked'
}

/** Why no code was sent. Only what the service itself says is fit to be read. */
export function requestFault(error: unknown): SignInFault<'network'> {
  const isAnswer = error instanceof QuorelAuthError && !isTransientAuthError(error)
  return isAnswer ? { message: error.message } : 'network'
}

/** Why a code did not sign in. */
export function verifyFault(error: unknown): CodeState {
  const throttled = throttleOf(error)
  if (throttled) return throttled
  if (error instanceof WrongAccountTypeError) return 'accountType'
  if (!(error instanceof QuorelAuthError) || isTransientAuthError(error)) return 'network'
  return error.status === 401 && /expir/i.test(error.message) ? 'expired' : 'wrong'
}
