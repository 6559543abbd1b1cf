import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { pathSegment } from '#lib/path-segment.ts'
import { fieldsOf, listOf, textOf } from '#lib/readers.ts'

/** A profile with nothing but its id stands for somebody whose profile could not be read. */
export interface UserProfile {
  userId: string
  name?: string
  email?: string
  avatarUrl?: string
  fullname?: string
  username?: string
}

function asProfile(answer: unknown): UserProfile | null {
  const text = (field: string) => textOf(fieldsOf(answer)[field]) || undefined
  const [userId, fullname, username] = ['userId', 'fullname', 'username'].map(text)
  if (!userId) return null
  const name = text('name') ?? fullname ?? username
  return { userId, name, email: text('email'), avatarUrl: text('avatarUrl'), fullname, username }
}

/** The service refuses a request for more people. */
const LARGEST_BATCH = 500

/** Names and pictures of people whom one meets in a room. Each is asked for once; nothing fails. */
export class UserProfileService {
  private readonly http: Pick<HttpClient, 'get' | 'post'>
  private cache = new Map<string, UserProfile>()
  private pendingRequests = new Map<string, Promise<UserProfile>>()

  constructor(http: Pick<HttpClient, 'get' | 'post'>) {
    this.http = http
  }

  async getUserProfile(userId: string): Promise<UserProfile> {
    const { cache, pendingRequests } = this
    const known = cache.get(userId) ?? pendingRequests.get(userId)
    if (known) return known
    const request = this.fetchUserProfile(userId)
    pendingRequests.set(userId, request)
    cache.set(userId, await request)
    pendingRequests.delete(userId)
    return request
  }

  /** Whom the service leaves out is left out here too. */
  async getUserProfiles(userIds: readonly string[]): Promise<Map<string, UserProfile>> {
    const { cache } = this
    const missing = userIds.filter((userId) => !cache.has(userId))
    const batches: Promise<UserProfile[]>[] = []
    while (missing.length > 0) {
      batches.push(this.fetchUserProfilesBatch(missing.splice(0, LARGEST_BATCH)))
    }
    for (const profile of (await Promise.all(batches)).flat()) cache.set(profile.userId, profile)
    const profiles = userIds.flatMap((userId) => cache.get(userId) ?? [])
    return new Map(profiles.map((profile) => [profile.userId, profile]))
  }

  setProfiles(profiles: readonly UserProfile[]): void {
    for (const profile of profiles) this.cache.set(profile.userId, profile)
  }

  /** Keeps what a conversation tells of its members. One that knows less of somebody takes nothing away. */
  learnFrom(people: readonly ConversationParticipant[]): void {
    for (const { userId, name, avatarUrl } of people) {
      const before = this.cache.get(userId)
      // Without a name they must still be asked for.
      const known = name && name !== userId ? name : before?.name
      if (!known) continue
      this.cache.set(userId, { userId, name: known, avatarUrl: avatarUrl || before?.avatarUrl })
    }
  }

  getCachedProfile(userId: string): UserProfile | undefined {
    return this.cache.get(userId)
  }

  /** Answers that are still on their way go into the old maps. */
  clearCache(): void {
    this.cache = new Map()
    this.pendingRequests = new Map()
  }

  private async fetchUserProfile(userId: string): Promise<UserProfile> {
    try {
      const { data } = await this.http.get(`${apiBaseUrl}/users/${pathSegment(userId)}/profile`)
      return asProfile(data) ?? { userId }
    } catch (error) {
      console.warn('Could not read a profile', error)
      return { userId }
    }
  }

  private async fetchUserProfilesBatch(userIds: string[]): Promise<UserProfile[]> {
    try {
      const { data } = await this.http.post(`${apiBaseUrl}/users/profiles/batch`, { userIds })
      return listOf(data, asProfile)
    } catch (error) {
      console.warn('Could not read profiles', error)
      return userIds.map((userId) => ({ userId }))
    }
  }
}

export const userProfileService = new UserProfileService(apiClient)

onSignOut('stores', () => userProfileService.clearCache())
