import { fieldsOf } from '#lib/readers.ts'

/** The service answered, and the answer is no. */
export class QuorelAuthError extends Error {
  override name = 'QuorelAuthError'
  readonly status: number
  readonly body: unknown
  /** The answer is not the auth service's own: a proxy's page, an empty or a foreign body. */
  readonly opaqueBody: boolean

  constructor(status: number, body: unknown, opaqueBody: boolean) {
    super(serverMessageOf(body) || `Auth request failed (${status})`)
    this.status = status
    this.body = body
    this.opaqueBody = opaqueBody
  }
}

/** There is no answer that could be used. */
export class QuorelAuthTransportError extends Error {
  override name = 'QuorelAuthTransportError'
  readonly kind: 'timeout' | 'bad_body'

  constructor(kind: 'timeout' | 'bad_body', message: string) {
    super(message)
    this.kind = kind
  }
}

/** The token's persona is not one that this deployment admits. */
export class WrongAccountTypeError extends Error {
  override name = 'WrongAccountTypeError'
  readonly apc: string | undefined

  constructor(apc?: string) {
    super(
      'This account cannot be used with the Quorel Family app. ' +
        'Please sign in with a family account, or open the app that matches this account type.',
    )
    this.apc = apc
  }
}

/** The text of a service's error body; a list of texts counts by its first. */
export function serverMessageOf(body: unknown): string {
  const { message } = fieldsOf(body)
  const first: unknown = Array.isArray(message) ? message[0] : message
  return first === undefined || first === null ? '' : String(first)
}

/** Whether a refused answer of the auth service itself names this code, wherever it stands. */
export function authErrorNames(error: unknown, code: string, ...statuses: number[]): boolean {
  return (
    error instanceof QuorelAuthError &&
    !error.opaqueBody &&
    (statuses.length === 0 || statuses.includes(error.status)) &&
    JSON.stringify(error.body).includes(code)
  )
}

export const isUnauthorized = (error: unknown) =>
  error instanceof QuorelAuthError && error.status === 401

/** A failure that may pass: the session stays, and the call is tried again later. */
export function isTransientAuthError(error: unknown): boolean {
  if (error instanceof QuorelAuthTransportError) return true
  if (error instanceof QuorelAuthError) {
    const { status } = error
    return status >= 500 || status === 408 || status === 429 || status === 0 || error.opaqueBody
  }
  if (!(error instanceof Error)) return false
  // fetch reports a lost network as a TypeError, and an ended wait as one of the other two.
  return error instanceof TypeError || error.name === 'AbortError' || error.name === 'TimeoutError'
}

/** The session ended while its tokens were being renewed. */
export class SessionEndedError extends Error {
  override name = 'SessionEndedError'
}

export class NoSessionError extends Error {
  override name = 'NoSessionError'
  constructor() {
    super('No refresh token available')
  }
}

/** Whether the session can't be kept: the failure will not pass, and the session was not over already. */
export function isRefusal(error: unknown): boolean {
  const ended = error instanceof NoSessionError || error instanceof SessionEndedError
  return !ended && !isTransientAuthError(error)
}
