/*
 * Gathers the parts of the skills service into the one object that describes it: base address,
 * schema, seed, driver and routes, built around the same ground. The table behind `once` has no
 * routes of its own, but its schema must be joined in here, or remembered writes would have
 * nowhere to go.
 */
import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { accessSchema } from './access.ts'
import { createSkillsDriver } from './driver.ts'
import { entryRoutes } from './entries.ts'
import { eventsSchema } from './events.ts'
import { createHomePlan, homePlanSchema } from './home-plan.ts'
import { mapRoutes, mapSchema } from './map.ts'
import { onceSchema } from './once.ts'
import { profileRoutes } from './profiles.ts'
import { questionRoutes } from './questions.ts'
import { seedNika } from './seed/progress.ts'

/** The map of skills, and where each child stands on it. */
export function createSkills(ground: Ground) {
  return {
    base: BASES.skillsApiBaseUrl,
    schema: [accessSchema, mapSchema, eventsSchema, homePlanSchema, onceSchema].join('\n'),
    seed: seedNika,
    // Stays a function because the tools arrive only when it is called.
    driver: (tools) => createSkillsDriver(ground, tools),
    routes: [
      ...mapRoutes(ground),
      ...profileRoutes(ground),
      ...questionRoutes(ground),
      ...entryRoutes(ground),
      ...createHomePlan(ground).routes,
    ],
  } satisfies Service
}
