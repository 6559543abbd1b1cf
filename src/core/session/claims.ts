/** A session record's user, as the access token names it. */
export interface SessionUser {
  id: string
  name: string
  email?: string
}

/** The refresh token as it is kept; `exp` is in whole seconds since 1970. */
export interface RefreshRecord {
  tok: string
  exp: number
  did: string
  /** When the rest of the access token beside it ends, by this device's clock. Earlier versions kept none. */
  restUntil?: number
}

export interface AccessClaims {
  [claim: string]: unknown
}

/** A token is given up a minute before it expires, so that no call is made with its last breath. */
const TOKEN_SKEW_MS = 60_000

/**
 * New tokens last longer than this, though a clock that is ahead may call them over at once. Those that
 * say to last less than twice as long rest for half of their life.
 */
const REST_MS = 120_000

const text = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined)

const firstText = (claims: AccessClaims, ...names: string[]) =>
  names.map((name) => text(claims[name])).find((value) => value !== undefined)

const positive = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : null

/** Reads a token without judging it: only the services know whether it is valid. */
export function decodeJwt(token: string): AccessClaims | null {
  const payload = token.split('.')[1]
  if (!payload) return null
  try {
    const binary = atob(payload.replace(/-/g, '+').replace(/_/g, '/'))
    const bytes = Uint8Array.from(binary, (character) => character.charCodeAt(0))
    const claims: unknown = JSON.parse(new TextDecoder().decode(bytes))
    return typeof claims === 'object' ? (claims as AccessClaims | null) : null
  } catch {
    return null
  }
}

/** When a token ends, in seconds since 1970; null when it does not say. */
export function tokenExpiry(token: string): number | null {
  return positive(decodeJwt(token)?.exp)
}

export function isTokenExpired(claims: AccessClaims | null, now: number): boolean {
  const expiry = positive(claims?.exp)
  return expiry === null || now > expiry * 1000 - TOKEN_SKEW_MS
}

export function buildUserFromPayload(claims: AccessClaims | null): SessionUser | null {
  if (!claims) return null
  const id = firstText(claims, 'uid', 'userId', 'sub', 'id')
  if (!id) return null
  const name =
    firstText(claims, 'name', 'fullname', 'preferred_username', 'username', 'email') ??
    `User ${id.slice(0, 6)}`
  return typeof claims.email === 'string' ? { id, name, email: claims.email } : { id, name }
}

/** The persona code that a token was issued for. */
export function tokenApc(token: string | null | undefined): string | undefined {
  const apc = token ? decodeJwt(token)?.apc : undefined
  return typeof apc === 'string' ? apc : undefined
}

/** Push registrations belong to one account in one persona; this names the pair. */
export function pushPersonaKey(
  userId: string | null | undefined,
  token: string | null | undefined,
): string | null {
  if (!userId || !token) return null
  return `${userId}|${tokenApc(token) === 'practitioner' ? 'practitioner' : 'family'}`
}

/** Accounts of developers, who get no assistant conversation. */
export function isDevUserId(userId: string): boolean {
  return userId.length <= 64 && /^dev-[A-Za-z0-9._-]+$/.test(userId)
}

/** How a refresh token is kept that was asked for, or arrived, at `now`. */
export function refreshRecord(
  tok: string,
  expiresIn: number | undefined,
  now: number,
  did = 'quorel-auth',
): RefreshRecord {
  const seconds = expiresIn || 300
  const exp = tokenExpiry(tok) ?? Math.floor(now / 1000) + seconds
  return { tok, exp, did, restUntil: now + Math.min(REST_MS, seconds * 500) }
}

/** How long the access token needs no refresh, whatever the clock says of its end. */
export function restLeft(record: RefreshRecord | undefined, now: number): number {
  const left = (record?.restUntil ?? 0) - now
  // More than a whole rest: the clock was set back.
  return left > REST_MS ? 0 : left
}
