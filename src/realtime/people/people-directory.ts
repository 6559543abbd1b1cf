import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { statusOf } from '#core/http/failure.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { type Clock, systemClock, wait } from '#core/page/clock.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import { nameOrNull } from '#lib/direction-overrides.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { isSearchableQuery } from './searchable-query.ts'

/** A person as the directory knows them. */
export interface PersonMatch {
  uid: string
  username?: string
  displayName: string | null
}

interface WirePerson {
  userId?: unknown
  username?: string
  name?: string | null
}

/** The service counts searches; somebody who types fast is over the limit for a moment only. */
const TOO_MANY_REQUESTS = 429
const RETRY_AFTER_MS = 1200

function toPerson(wire: WirePerson | null | undefined): PersonMatch[] {
  if (typeof wire?.userId !== 'string' || !wire.userId) return []
  return [
    {
      uid: wire.userId,
      username: nameOrNull(wire.username) ?? undefined,
      displayName: nameOrNull(wire.name),
    },
  ]
}

export function personDisplayName({ uid, username, displayName }: PersonMatch): string {
  return displayNameFor({ name: displayName || username || '', userId: uid })
}

/** Finds people by their names, and remembers who befriended whom. */
export function createPeopleDirectory(http: HttpClient, clock: Clock, baseUrl: string) {
  const people = `${baseUrl}/chat-v2/people`

  const fetch = (query: string) =>
    http.get<{ results?: unknown }>(`${people}/search`, { params: { q: query } })

  async function fetchPatiently(query: string) {
    try {
      return await fetch(query)
    } catch (error) {
      if (statusOf(error) !== TOO_MANY_REQUESTS) throw error
      await wait(clock, RETRY_AFTER_MS)
      return fetch(query)
    }
  }

  return {
    fetch,

    async search(text: string): Promise<PersonMatch[]> {
      const query = text.trim().replace(/^@+/, '')
      if (!baseUrl || !isSearchableQuery(query)) return []
      const results = (await fetchPatiently(query)).data?.results
      return Array.isArray(results) ? results.flatMap(toPerson) : []
    },

    /** One person by id or name; null for whoever the service does not know, or cannot tell. */
    async lookup(userIdOrName: string): Promise<PersonMatch | null> {
      const name = userIdOrName.trim()
      if (!baseUrl || !name) return null
      try {
        const { data } = await http.get<WirePerson>(`${people}/${pathSegment(name)}`)
        return toPerson(data)[0] ?? null
      } catch {
        return null
      }
    },
  }
}

export const peopleDirectory = createPeopleDirectory(apiClient, systemClock, apiBaseUrl)

export const relationshipsApi = {
  /** Only helps the service to suggest people: nobody waits for it, and nothing depends on it. */
  async recordFriend(otherUid: string): Promise<void> {
    await apiClient
      .post(`${apiBaseUrl}/chat-v2/relationships`, { otherUid, relation: 'friend' })
      .catch(() => undefined)
  },
}
