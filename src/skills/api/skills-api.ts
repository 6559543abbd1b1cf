import { skillsApiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { createSkillsClient } from './skills-client.ts'

/** Only while the `skills` switch is on: without it there is no address. */
export const skillsApi = createSkillsClient(
  skillsApiBaseUrl,
  apiClient,
  systemClock,
  samePersonCheck,
)
