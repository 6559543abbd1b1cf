import { skillsApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { createSkillsClient } from './skills-client.ts'

/** To be called only while the `skills` switch is on: without it there may be no address. */
export const skillsApi = createSkillsClient(
  skillsApiBaseUrl,
  apiClient,
  systemClock,
  samePersonCheck,
)
