import type { Clock } from '../page/clock.ts'
import type { KeyValueStorage } from '../page/storage.ts'
import { assertAllowedAccountType } from './account-type.ts'
import { AUTH_REQUEST_TIMEOUT_MS, type AuthClient } from './auth-client.ts'
import {
  isRefusal,
  isTransientAuthError,
  NoSessionError,
  QuorelAuthTransportError,
  SessionEndedError,
} from './auth-errors.ts'
import { createAuthStore } from './auth-store.ts'
import {
  type AccessClaims,
  buildUserFromPayload,
  decodeJwt,
  isTokenExpired,
  type RefreshRecord,
  refreshRecord,
  restLeft,
} from './claims.ts'
import type { SignOutRegistry } from './on-sign-out.ts'
import { createRefreshAhead } from './refresh-ahead.ts'
import { createRefreshLock } from './refresh-lock.ts'
import { tokenAfterRefusal } from './refused-token.ts'
import { AUTH_STORAGE_KEYS, createTokenStorage, type StoredSession } from './token-storage.ts'

/** Longer than this nobody waits to sign out; the answer of a refresh that runs on is discarded. */
const SIGN_OUT_PATIENCE_MS = 20_000
/** Longer than this nobody waits for a kept session to open: its token can also be renewed afterwards. */
const RESTORE_PATIENCE_MS = 3000
/** What one tab stores reaches the others within milliseconds, but not always before its lock does. */
const STORAGE_LAG_MS = 1000

/** The page that a session lives in; a test brings its own. */
export interface SessionPage {
  storage: () => KeyValueStorage | null
  clock: Clock
  locks: Pick<LockManager, 'request'> | undefined
  /** Keeps the page from being loaded anew until the result is called. */
  hold(): () => void
  onVisible(listener: () => void): void
  /** Another tab changed a stored value; null stands for all of them. */
  onStoredChange(listener: (key: string | null) => void): void
}

export interface SignInInput {
  accessToken: string
  refreshToken: string
  expiresIn?: number
}

/**
 * The signed-in session of one tab: kept on the device, shared with the other tabs, renewed before
 * it runs out, and ended everywhere at once.
 */
export function createSession(
  page: SessionPage,
  { authApi, replaceRefusedTokens }: Pick<AuthClient, 'authApi' | 'replaceRefusedTokens'>,
  signOut: SignOutRegistry,
) {
  const { clock } = page
  const storage = createTokenStorage(page.storage)
  const useAuthStore = createAuthStore()
  const state = () => useAuthStore.getState()
  const takeRefreshLock = createRefreshLock(page.locks)

  let refreshing: Promise<string> | null = null
  let onStoredToken: (() => void) | undefined
  let restoring: Promise<void> | null = null
  let signingOut: Promise<{ revoked: boolean }> | null = null
  /** Whose unsent words wait here, after a session that ended without their wish. */
  let writer: string | null = null

  // ---- Taking tokens in ----

  function describe(claims: AccessClaims | null) {
    assertAllowedAccountType(claims)
    const user = buildUserFromPayload(claims)
    if (!user) throw new Error('The access token names no user')
    return { user, uid: typeof claims?.uid === 'string' && claims.uid ? claims.uid : null }
  }

  function show(token: string, session: StoredSession) {
    const { user, userId, refreshToken, serverProof, identityExist, settings } = session
    // A tab that slept may find the token of somebody else before it hears that its own session has ended.
    if (state().isAuthenticated && state().userId !== userId) forget()
    if (writer && writer !== userId) signOut.runNow('words')
    writer = null
    state().setAuth(user, userId, token, refreshToken, serverProof, identityExist, settings)
  }

  /** Storage comes first: whoever wakes up with the store already reads the new token there. */
  function keep(token: string, session: StoredSession) {
    storage.save(token, session)
    show(token, session)
  }

  /** Ends a token that nobody will use; whether the service hears of it changes nothing here. */
  function discard(record: RefreshRecord) {
    authApi.logout(record.tok).catch(() => {})
  }

  /** Makes a newly issued token the session's, after a sign-in. */
  function applyLoginSession({ accessToken, refreshToken, expiresIn }: SignInInput): void {
    const { user, uid } = describe(decodeJwt(accessToken))
    const userId = uid ?? user.id
    const before = state()
    // An answer that was long in coming may find somebody else here, whose things are not for this one.
    if (before.userId && before.userId !== userId) clearLocally(before.refreshToken?.tok)
    keep(accessToken, {
      user,
      userId,
      refreshToken: refreshRecord(refreshToken, expiresIn, clock.now()),
      serverProof: 'quorel-auth',
      identityExist: true,
      settings: {},
    })
  }

  /**
   * Makes a renewed token the session's. Fails when the session has ended meanwhile: the person on
   * this device may be another one by now.
   */
  function applyRefreshedSession(accessToken: string, record: RefreshRecord): void {
    const stored = storage.getUser()
    if (!stored?.userId) {
      discard(record)
      throw new SessionEndedError('The session ended before its new token arrived')
    }
    const claims = decodeJwt(accessToken)
    if (!claims) throw new Error('Refresh returned an access token that could not be decoded')
    const { user, uid } = describe(claims)
    if (uid && uid !== stored.userId) {
      discard(record)
      throw new SessionEndedError('Somebody else has signed in meanwhile')
    }
    keep(accessToken, {
      user,
      userId: uid ?? stored.userId,
      refreshToken: record,
      serverProof: stored.serverProof ?? 'quorel-auth',
      identityExist: stored.identityExist ?? true,
      settings: stored.settings ?? {},
    })
  }

  /** Takes over what another tab has stored, and writes nothing: that tab may already be ahead. */
  function adopt(token: string, stored: StoredSession): void {
    const claims = decodeJwt(token)
    assertAllowedAccountType(claims)
    show(token, { ...stored, user: buildUserFromPayload(claims) ?? stored.user })
  }

  // ---- Refresh ----

  /** Runs work while no other tab renews the tokens, and with those that the last one has stored. */
  function withRefreshLock<T>(work: () => Promise<T>, signal?: AbortSignal): Promise<T> {
    const tokenBefore = storage.getToken()
    return takeRefreshLock(async (hadToWait) => {
      if (hadToWait && storage.getToken() === tokenBefore) {
        await new Promise<void>((resolve) => {
          onStoredToken = resolve
          clock.setTimeout(resolve, STORAGE_LAG_MS)
        })
      }
      return work()
    }, signal)
  }

  async function exchange(record: RefreshRecord) {
    if (!record.tok) throw new NoSessionError()
    // The device may sleep until the answer arrives, and the new token ages meanwhile.
    const askedAt = clock.now()
    const answer = await authApi.refresh(record.tok)
    if (!answer.access_token) {
      throw new QuorelAuthTransportError('bad_body', 'JWT missing in refresh response')
    }
    const tok = answer.refresh_token || record.tok
    const renewed = refreshRecord(tok, answer.expires_in, askedAt, record.did)
    return { token: answer.access_token, renewed }
  }

  async function performTokenRefresh(tokenBefore: string | null): Promise<string> {
    let stored = storage.getUser()
    if (!stored?.userId || !stored.refreshToken) throw new NoSessionError()

    // Another tab has just refreshed: its token serves us too.
    const token = storage.getToken()
    const isResting = restLeft(stored.refreshToken, clock.now()) > 0
    const isFresh = isResting || !isTokenExpired(decodeJwt(token ?? ''), clock.now())
    if (token && token !== tokenBefore && isFresh) {
      adopt(token, stored)
      return token
    }

    let result: Awaited<ReturnType<typeof exchange>>
    try {
      result = await exchange(stored.refreshToken)
    } catch (error) {
      const tried = stored.refreshToken.tok
      stored = storage.getUser()
      const rotated = stored?.userId && stored.refreshToken && stored.refreshToken.tok !== tried
      if (isTransientAuthError(error) || !stored || !rotated) throw error
      // Without a lock between the tabs, another one was faster: its refresh token is the valid one.
      result = await exchange(stored.refreshToken)
    }

    // The stored record is the session: once it is gone or another one, the answer is for nobody.
    if (storage.getUser()?.refreshToken?.tok !== stored.refreshToken.tok) {
      discard(result.renewed)
      throw new SessionEndedError('The session ended before its new token arrived')
    }
    applyRefreshedSession(result.token, result.renewed)
    return result.token
  }

  /**
   * A new access token, or a failure. Whoever asks while a refresh runs gets the running one. A
   * final refusal signs out, unless the first caller was `silent` and deals with it itself. A
   * slow refresh goes on after its callers have given up, and its answer is stored.
   */
  function refreshAccessToken({
    silent = false,
    patienceMs = AUTH_REQUEST_TIMEOUT_MS,
  } = {}): Promise<string> {
    refreshing ??= renew(silent).finally(() => {
      refreshing = null
    })
    const running = refreshing
    return new Promise((resolve, reject) => {
      const giveUp = () =>
        reject(new QuorelAuthTransportError('timeout', 'Token refresh timed out'))
      const timer = clock.setTimeout(giveUp, patienceMs)
      void running.then(resolve, reject).finally(() => clock.clearTimeout(timer))
    })
  }

  async function renew(silent: boolean): Promise<string> {
    const tokenBefore = storage.getToken()
    try {
      return await withRefreshLock(() => {
        // A page that goes now takes the only valid refresh token with it.
        const release = page.hold()
        return performTokenRefresh(tokenBefore).finally(release)
      })
    } catch (error) {
      if (!silent && isRefusal(error)) void logout(true)
      throw error
    }
  }

  replaceRefusedTokens((refused) =>
    tokenAfterRefusal({ storedToken: storage.getToken, refreshAccessToken }, refused),
  )

  const ahead = createRefreshAhead({
    clock,
    storedToken: storage.getToken,
    storedRecord: () => storage.getUser()?.refreshToken,
    refresh: () => refreshAccessToken({ silent: true }),
    onRefusal: () => logout(true),
  })

  // ---- The other tabs ----

  /**
   * Another tab signed in, signed out or refreshed. What counts is what is stored now, not what the
   * message said: a tab that slept hears old news.
   */
  function followStoredSession(): void {
    const token = storage.getToken()
    const stored = storage.getUser()
    const { isAuthenticated, userId } = state()
    if (!token || !stored?.refreshToken) {
      if (isAuthenticated && !signingOut) forget()
      return
    }
    if (!isAuthenticated || stored.userId !== userId) {
      if (isAuthenticated) forget()
      void checkAuth()
      return
    }
    try {
      adopt(token, stored)
    } catch {
      // A persona that this deployment does not admit.
      forget()
    }
  }

  /** Starts to follow the clock, the page and the other tabs, for the life of the page. */
  function installRefreshScheduler(): void {
    useAuthStore.subscribe((now, before) => {
      if (now.token !== before.token) ahead.schedule(now.token)
    })
    ahead.schedule(state().token)
    page.onVisible(() => {
      // A page that the browser had put aside, for the way back to it, heard nothing of the others.
      if (storage.getToken() !== state().token) followStoredSession()
      ahead.catchUp()
    })
    page.onStoredChange((key) => {
      if (key !== null && key !== AUTH_STORAGE_KEYS.AUTH_TOKEN) return
      followStoredSession()
      onStoredToken?.()
    })
  }

  // ---- Finding the session again ----

  /** Restores the stored session. Free of cost once somebody is signed in. */
  function checkAuth(): Promise<void> {
    if (state().isAuthenticated) {
      if (state().isHydrating) state().setHydrating(false)
      return Promise.resolve()
    }
    restoring ??= restore().finally(() => {
      restoring = null
    })
    return restoring
  }

  async function restore(): Promise<void> {
    state().setHydrating(true)
    const token = storage.getToken()
    const stored = storage.getUser()
    try {
      if (!token || !stored) return
      if (isTokenExpired(decodeJwt(token), clock.now())) {
        await refreshAccessToken({ silent: true, patienceMs: RESTORE_PATIENCE_MS })
      } else adopt(token, stored)
    } catch (error) {
      if (token && stored && isTransientAuthError(error)) {
        // Offline: signed in with the old token, until a refresh succeeds.
        try {
          adopt(token, stored)
          return
        } catch {
          // Not an account for this deployment, whether online or not.
        }
      }
      void signOut.runDevice()
      clearLocally(stored?.refreshToken?.tok)
    } finally {
      state().setHydrating(false)
    }
  }

  // ---- The end ----

  /** Clears this tab, and what all tabs share unless somebody has signed in again meanwhile. */
  function clearLocally(endedToken: string | undefined, wasEnded = true): void {
    const stored = storage.getUser()
    const isOurs = !stored?.refreshToken || stored.refreshToken.tok === endedToken
    forget(wasEnded)
    if (!isOurs) return
    storage.clearAuth()
    storage.clearUserScoped()
    signOut.runNow('storage')
  }

  /** Clears this tab's own memory alone. What all tabs share is cleared by the one that ended the session. */
  function forget(wasEnded = true): void {
    if (wasEnded) writer = state().userId ?? writer
    signOut.runNow('sockets')
    state().clearAuth(wasEnded)
    signOut.runNow('stores')
    if (!wasEnded) signOut.runNow('words')
  }

  /**
   * Signs out: as somebody here wishes, or because the session `wasEnded` by the service. `revoked` is
   * false when the service could not be told.
   */
  function logout(wasEnded = false): Promise<{ revoked: boolean }> {
    signingOut ??= endSession(wasEnded).finally(() => {
      signingOut = null
      state().setLoading(false)
      // Another tab may have signed in while this one was busy with the session before.
      void checkAuth()
    })
    return signingOut
  }

  async function endSession(wasEnded: boolean): Promise<{ revoked: boolean }> {
    state().setLoading(true)
    const patience = new AbortController()
    const timer = clock.setTimeout(() => patience.abort(), SIGN_OUT_PATIENCE_MS)
    // No tab refreshes meanwhile: a refresh that ended during the calls below would keep the session
    // alive, and a spent token would be revoked in place of the new one.
    return withRefreshLock(async () => {
      clock.clearTimeout(timer)
      const { userId, refreshToken } = state()
      const stored = storage.getUser()
      const record = stored && stored.userId === userId ? stored.refreshToken : refreshToken
      await signOut.runDevice()
      let revoked = true
      if (record?.tok) {
        try {
          await authApi.logout(record.tok)
        } catch (error) {
          console.error('Logout error:', error)
          revoked = false
        }
      }
      clearLocally(record?.tok, wasEnded)
      return { revoked }
    }, patience.signal)
  }

  return {
    useAuthStore,
    /** The stored access token: what the next call will carry. */
    storedToken: storage.getToken,
    currentAccessToken: () => state().token ?? storage.getToken(),
    applyLoginSession,
    applyRefreshedSession,
    withRefreshLock,
    refreshAccessToken,
    runScheduledRefresh: ahead.run,
    installRefreshScheduler,
    checkAuth,
    logout,
  }
}
