/*
 * Keeps the clinic service's own token pair for the signed-in person, in memory and in storage.
 * `accessToken` returns the held token while it is fresh and otherwise goes through `renew`, where
 * callers at the same time share one run of `obtain`. That run tries the stored refresh token
 * first and falls back to exchanging the main token. A sign-out raises `epoch`, which makes the
 * checks handed out earlier by `ownerCheck` throw, so a late reply isn't stored for the next
 * person.
 */
import { madeFrom } from '#core/http/failure.ts'
import type { Clock } from '#core/page/clock.ts'
import { readStoredRecord, type StoredValues } from '#core/page/storage.ts'
import type { AuthClient, IssuedTokens } from '#core/session/auth-client.ts'
import { isUnauthorized, QuorelAuthError } from '#core/session/auth-errors.ts'
import type { SignOutRegistry } from '#core/session/on-sign-out.ts'
import { numberOf } from '#lib/readers.ts'
import { ClinicSessionError, clinicSessionFailureReason } from './errors.ts'

/** A sign-out removes what is stored here, whether or not this file has run. */
const STORAGE_KEY = 'quorel_clinic_session_v1'
const CLINIC_SESSION_MARGIN_MS = 30_000
const CLINIC_DEFAULT_LIFETIME_S = 300

interface ClinicSession {
  /** Whose it is: nobody else on this device may use it. */
  userId: string
  accessToken: string
  refreshToken: string
  expiresAt: number
}

interface MainSession {
  useAuthStore: { getState(): { userId: string | null; token: string | null } }
  refreshAccessToken(): Promise<string>
  authApi: AuthClient['authApi']
  onSignOut: SignOutRegistry['onSignOut']
}

/** The clinic service takes no main token, but one of the context "specialist". */
export function createClinicSessionTokens(main: MainSession, storage: StoredValues, clock: Clock) {
  const signedIn = () => main.useAuthStore.getState()
  let held: ClinicSession | null = null
  let renewal: Promise<ClinicSession> | null = null
  let epoch = 0

  function peek(): ClinicSession | null {
    // Storage is read only while nothing is held. A session of someone else stays held but is
    // answered as null, until `write` replaces it.
    held ??= readClinicSession(storage)
    return held?.userId === signedIn().userId ? held : null
  }

  function write(session: ClinicSession | null): void {
    held = session
    if (session) storage.write(STORAGE_KEY, JSON.stringify(session))
    else storage.remove(STORAGE_KEY)
  }

  function clear(): void {
    // The raised epoch stops a running `obtain` at its next check, and dropping `renewal` lets the
    // next person start a run of their own.
    epoch++
    renewal = null
    write(null)
  }

  /** Returns a check that throws once the person has signed out: late work calls it after each wait. */
  function ownerCheck(): () => void {
    const [since, { userId }] = [epoch, signedIn()]
    return () => {
      if (since !== epoch || userId !== signedIn().userId)
        throw new ClinicSessionError('signed_out')
    }
  }

  async function switchToClinicContext(token: string, checkOwner: () => void) {
    try {
      return await main.authApi.switchContext(token, 'specialist')
    } catch (failure) {
      if (!isUnauthorized(failure)) throw failure
      // On a device that has just woken up, the main token has run out too.
      checkOwner()
      const renewed = await main.refreshAccessToken()
      checkOwner()
      return main.authApi.switchContext(renewed, 'specialist')
    }
  }

  /** Null when the service refuses the refresh token. */
  async function refreshClinicSession({ refreshToken }: ClinicSession) {
    try {
      return await main.authApi.refresh(refreshToken)
    } catch (failure) {
      // Null sends `obtain` on to the main token. Other failures, such as a 503, count as offline
      // and leave the stored pair in place for a later try.
      if (failure instanceof QuorelAuthError && failure.status < 500 && !failure.opaqueBody)
        return null
      throw new ClinicSessionError('offline')
    }
  }

  async function obtain(): Promise<ClinicSession> {
    const checkOwner = ownerCheck()
    const stored = peek()
    let reply = stored && (await refreshClinicSession(stored))
    // Checked before storage is touched: after a sign-out, `write(null)` below could remove the
    // next person's session.
    checkOwner()
    // Read after the wait, so a main token renewed in the meantime is the one used.
    const { userId, token } = signedIn()
    if (!userId || !token) throw new ClinicSessionError('signed_out')
    if (!reply) {
      if (stored) write(null)
      reply = await switchToClinicContext(token, checkOwner)
      checkOwner()
    }
    const session = clinicSessionFromReply(reply, userId, clock.now())
    write(session)
    return session
  }

  async function renew(): Promise<string> {
    renewal ??= obtain()
    // Held aside so that a run which ends after `clear` doesn't unset the newer run that took its
    // place.
    const running = renewal
    try {
      return (await running).accessToken
    } catch (failure) {
      throw madeFrom(failure, new ClinicSessionError(clinicSessionFailureReason(failure)))
    } finally {
      if (renewal === running) renewal = null
    }
  }

  async function accessToken(): Promise<string> {
    const session = peek()
    // With an end at 100 000 and a margin of 30 000, the token is fresh at 69 999 and renewed from
    // 70 000 on.
    const isFresh = session && session.expiresAt - CLINIC_SESSION_MARGIN_MS > clock.now()
    return isFresh ? session.accessToken : renew()
  }

  main.onSignOut('stores', clear)
  return { accessToken, renew, clear, peek, ownerCheck }
}

export type ClinicSessionTokens = ReturnType<typeof createClinicSessionTokens>

function readClinicSession(storage: StoredValues): ClinicSession | null {
  const { userId, accessToken, refreshToken, expiresAt } =
    readStoredRecord(storage, STORAGE_KEY) ?? {}
  // A record with a field missing or of the wrong type counts as no session, which leads `obtain`
  // to the main token.
  if (typeof accessToken !== 'string' || typeof refreshToken !== 'string') return null
  if (typeof userId !== 'string' || typeof expiresAt !== 'number') return null
  return { userId, accessToken, refreshToken, expiresAt }
}

function clinicSessionFromReply(
  reply: Partial<IssuedTokens>,
  userId: string,
  now: number,
): ClinicSession {
  const { access_token: accessToken, refresh_token: refreshToken } = reply
  if (!accessToken || !refreshToken) throw new ClinicSessionError('offline')
  const seconds = numberOf(reply.expires_in)
  // A lifetime that isn't above zero becomes 300 seconds. With 3600 seconds and `now` at 1 000,
  // the session ends at 3 601 000.
  const expiresAt = now + (seconds > 0 ? seconds : CLINIC_DEFAULT_LIFETIME_S) * 1000
  return { userId, accessToken, refreshToken, expiresAt }
}
