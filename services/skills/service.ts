import { BASES } from '../ground/config.ts'
import type { Service } from '../ground/service.ts'
import { accessSchema } from './access.ts'

/** Where each child stands on the map of skills. */
export function createSkills() {
  return { base: BASES.skillsApiBaseUrl, schema: accessSchema, routes: [] } satisfies Service
}
