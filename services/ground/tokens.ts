import { createHmac } from 'node:crypto'
import type { Account, Accounts, PersonaCode } from './accounts.ts'
import type { Clock } from './clock.ts'
import type { Database } from './database.ts'
import type { Random } from './random.ts'
import { type Caller, Refusal } from './router.ts'

const ACCESS_TOKEN_SECONDS = 300
const REFRESH_TOKEN_MS = 30 * 24 * 60 * 60 * 1000

/** A practitioner acts as "specialist" towards clinics, with tokens of their own. */
type Context = PersonaCode | 'specialist'

interface RefreshToken {
  token: string
  uid: string
  apc: Context
  expiresAt: number
}

/** A refresh token has a row for as long as it can be spent. */
export const tokensSchema = `
  CREATE TABLE refreshTokens (token TEXT PRIMARY KEY, uid TEXT, apc TEXT, expiresAt INTEGER) STRICT;
  CREATE TABLE signingKeys (key TEXT) STRICT;
`

const encoded = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url')

export function createTokens(db: Database, clock: Clock, random: Random, accounts: Accounts) {
  function signingKey(): string {
    const kept = db.get<{ key: string }>('SELECT key FROM signingKeys')
    if (kept) return kept.key
    const key = random.id(40)
    db.put('signingKeys', { key })
    return key
  }

  const signatureOf = (content: string) =>
    createHmac('sha256', signingKey()).update(content).digest('base64url')

  function issue({ uid, displayName }: Account, apc: Context) {
    const iat = Math.floor(clock.now() / 1000)
    // `jti` keeps two tokens of the same second apart.
    const claims = { uid, name: displayName, apc, iat, exp: iat + ACCESS_TOKEN_SECONDS }
    const content = `${encoded({ alg: 'HS256', typ: 'JWT' })}.${encoded({ ...claims, jti: random.id(12) })}`
    const refresh: RefreshToken = {
      token: random.id(40),
      uid,
      apc,
      expiresAt: clock.now() + REFRESH_TOKEN_MS,
    }
    db.put('refreshTokens', { ...refresh })
    return {
      access_token: `${content}.${signatureOf(content)}`,
      refresh_token: refresh.token,
      expires_in: ACCESS_TOKEN_SECONDS,
      apc,
    }
  }

  /** The account behind a token, while both it and the token's persona exist. */
  function accountOf(uid: string, apc: string): Account {
    const account = accounts.find(uid)
    const personas: string[] = accounts.personasOf(uid)
    if (!account || personas.length === 0) {
      throw new Refusal(403, 'This account was deleted', { code: 'ACCOUNT_DELETED' })
    }
    if (!personas.includes(apc === 'specialist' ? 'practitioner' : apc)) {
      throw new Refusal(403, 'This persona was deleted', { code: 'PERSONA_DELETED' })
    }
    return account
  }

  function authenticate(headers: Headers): Caller {
    const token = headers.get('authorization')?.match(/^Bearer (\S+)$/)?.[1]
    if (!token) throw new Refusal(401, 'An access token is needed')
    const cut = token.lastIndexOf('.')
    const content = token.slice(0, cut)
    if (signatureOf(content) !== token.slice(cut + 1)) {
      throw new Refusal(401, 'The access token is not valid')
    }
    const claims = JSON.parse(Buffer.from(content.split('.')[1] ?? '', 'base64url').toString())
    if (claims.exp * 1000 <= clock.now()) throw new Refusal(401, 'The access token has expired')
    accountOf(claims.uid, claims.apc)
    return { uid: claims.uid, apc: claims.apc }
  }

  /** New tokens for a refresh token, which is spent by it. */
  function exchange(token: string) {
    const found = db.get<RefreshToken>('SELECT * FROM refreshTokens WHERE token = ?', token)
    if (!found || found.expiresAt <= clock.now()) {
      throw new Refusal(401, 'The refresh token was spent, revoked or never issued')
    }
    const account = accountOf(found.uid, found.apc)
    revoke(token)
    return issue(account, found.apc)
  }

  const revoke = (token: string) => {
    db.run('DELETE FROM refreshTokens WHERE token = ?', token)
  }

  return {
    issue,
    authenticate,
    exchange,
    revoke,
    /** The refresh tokens that would still be accepted. */
    liveOf: (uid: string) =>
      db
        .all<RefreshToken>('SELECT * FROM refreshTokens WHERE uid = ?', uid)
        .filter(({ expiresAt }) => expiresAt > clock.now())
        .map(({ token }) => token),
    /** Every access token issued so far is refused from now on, whatever it says about itself. */
    expireAccessTokens: () => {
      db.run('DELETE FROM signingKeys')
    },
  }
}

export type Tokens = ReturnType<typeof createTokens>
