import { listOf, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'
import { personOf } from '../people/service.ts'

/** What the people in a room learn of each other. */
export function createProfiles(ground: Ground): Route[] {
  function profileOf(userId: string) {
    const person = personOf(ground, userId)
    if (!person) return undefined
    const { displayName, username, avatarUrl } = person
    return { userId, name: displayName, fullname: displayName, username, avatarUrl }
  }

  return [
    route(
      'GET',
      '/users/:userId/profile',
      { bearer: true, params: { userId: text() } },
      ({ params }) => {
        const profile = profileOf(params.userId)
        if (!profile) throw new Refusal(404, 'Nobody has this id', { code: 'NOT_FOUND' })
        return profile
      },
    ),

    route(
      'POST',
      '/users/profiles/batch',
      { bearer: true, body: { userIds: listOf(text(), 500) } },
      ({ body }) => body.userIds.flatMap((userId) => profileOf(userId) ?? []),
    ),
  ]
}
