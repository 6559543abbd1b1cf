import { buildUserFromPayload, decodeJwt } from './claims.ts'

export interface TokenSource {
  /** The access token as it is stored at this moment. */
  storedToken(): string | null
  refreshAccessToken(): Promise<string>
}

const userOf = (token: string) => buildUserFromPayload(decodeJwt(token))?.id

/**
 * The token with which a refused call is made once more. Null when somebody else has signed in
 * meanwhile: what one person asked is not done by the next.
 */
export async function tokenAfterRefusal(
  session: TokenSource,
  refused: string | null,
): Promise<string | null> {
  const latest = session.storedToken()
  if (refused && latest && userOf(latest) !== userOf(refused)) return null
  // A call that comes back late, after the refresh that others caused, needs no second one.
  return latest && latest !== refused ? latest : session.refreshAccessToken()
}
