import { journeyApi } from '#account/child/journey-api.ts'
import { skillsApiBaseUrl } from '#core/config/runtime-config.ts'
import type { HttpClient } from '#core/http/http-client.ts'
import { pathSegment } from '#lib/path-segment.ts'

interface TodayReply {
  practices?: unknown[]
  nextSteps?: unknown[]
}

/** Whether there is something to do today for the family's first child. */
export async function readTodayHasSomething(http: Pick<HttpClient, 'get'>): Promise<boolean> {
  const [child] = await journeyApi.myPersons()
  if (!child) return false
  // Fails for a child without a profile: then there is nothing to do either.
  const profiles = `${skillsApiBaseUrl}/v1/profiles`
  const profile = await http.get<{ id: string }>(
    `${profiles}/by-subject/journey:${pathSegment(child.id)}`,
  )
  const { data } = await http.get<TodayReply>(`${profiles}/${pathSegment(profile.data.id)}/today`)
  return Boolean(data.practices?.length || data.nextSteps?.length)
}
