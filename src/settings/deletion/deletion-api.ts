import type { Clock } from '#core/page/clock.ts'
import { apcForPersona, type Persona } from '#core/persona/model.ts'
import type { AuthClient } from '#core/session/auth-client.ts'
import { authErrorNames, isUnauthorized } from '#core/session/auth-errors.ts'
import { decodeJwt, isTokenExpired } from '#core/session/claims.ts'
import { tokenAfterRefusal } from '#core/session/refused-token.ts'
import { fieldsOf, nonEmptyTextOrNull } from '#lib/readers.ts'
import { parsePendingDeletions } from './pending-deletions.ts'

interface Tokens {
  currentAccessToken(): string | null
  refreshAccessToken(): Promise<string>
}

export function createDeletionApi(authApi: AuthClient['authApi'], tokens: Tokens, clock: Clock) {
  /** The service refuses an expired token as it refuses a wrong code: none is sent. */
  async function liveToken(): Promise<string> {
    const token = tokens.currentAccessToken()
    if (!token) throw new Error('No session to act on')
    return isTokenExpired(decodeJwt(token), clock.now()) ? tokens.refreshAccessToken() : token
  }

  /**
   * A token may be refused that looks valid here, as with a wrong clock. Reading the account renews
   * such a one, and only then is the code sent again: a wrong code costs a single try.
   */
  async function sendCode(persona: Persona, code: string) {
    const send = (token: string) =>
      authApi.schedulePersonaDeletion(token, apcForPersona(persona), code)
    const token = await liveToken()
    return send(token).catch(async (error) => {
      if (!isUnauthorized(error)) throw error
      const me = await authApi.getMe(token).catch(() => undefined)
      if (!me || tokens.currentAccessToken() === token) throw error
      const source = { ...tokens, storedToken: tokens.currentAccessToken }
      const renewed = await tokenAfterRefusal(source, token)
      if (!renewed) throw error
      return send(renewed)
    })
  }

  return {
    async requestCode() {
      const answer = await authApi.requestDeletionOtp(await liveToken())
      return { devCode: nonEmptyTextOrNull(fieldsOf(answer).devCode) }
    },

    async schedule(persona: Persona, code: string) {
      const [entry] = parsePendingDeletions([await sendCode(persona, code)])
      if (!entry) throw new Error('The answer names no deletion')
      return entry
    },

    async cancel(persona: Persona): Promise<void> {
      try {
        await authApi.cancelPersonaDeletion(await liveToken(), apcForPersona(persona))
      } catch (error) {
        if (!authErrorNames(error, 'DELETION_NOT_FOUND', 404)) throw error
      }
    },

    readAccount: async () => authApi.getMe(await liveToken()),
  }
}

export type DeletionApi = ReturnType<typeof createDeletionApi>
