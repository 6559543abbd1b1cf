import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { fieldsOf, textOf, textsOf } from '#lib/readers.ts'

/** A relay for networks in which sound and pictures find no direct way. */
export interface TurnServer {
  urls: string | string[]
  username?: string
  credential?: string
}

export function asTurnServer(payload: unknown): TurnServer | null {
  const { urls, username, credential } = fieldsOf(payload)
  const addresses = typeof urls === 'string' ? urls : textsOf(urls)
  if (addresses.length === 0) return null
  return {
    urls: addresses,
    username: textOf(username) || undefined,
    credential: textOf(credential) || undefined,
  }
}

/** Null also when no relay can be had: most networks do without. */
export const fetchTurnCredentials = () =>
  apiClient.get(`${apiBaseUrl}/calls/turn-credentials`).then(
    ({ data }) => asTurnServer(fieldsOf(data).turn),
    () => null,
  )
