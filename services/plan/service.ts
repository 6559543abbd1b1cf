/*
 * Assembles the plan service from its parts, all built on the same ground: one schema, the
 * seeding, the actions for tests, the routes and the staff steps.
 */
import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { createAgenda } from './agenda.ts'
import { careItemsSchema, createCareItems } from './care-items.ts'
import { createPlanDriver } from './driver.ts'
import { createHosting } from './hosted.ts'
import { createProgress } from './progress.ts'
import { createSceneDriver } from './scenes.ts'
import { seedNikasTasks } from './seed/tasks.ts'
import { keepingCurrent, seedDaySchema, seedWeeks } from './seed/weeks.ts'
import { stepsSchema } from './steps.ts'

/** What is planned for a child: by its practitioners, and by centres. */
export function createPlan(ground: Ground) {
  // The schemas are joined without a separator, so each but the last must end its own statement.
  return {
    base: BASES.planApiBaseUrl,
    schema: careItemsSchema + stepsSchema + seedDaySchema,
    seed() {
      seedNikasTasks(ground)
      seedWeeks(ground)
    },
    // Where both drivers have an action of the same name, the scene driver's wins.
    driver: (tools) => ({
      ...createPlanDriver(ground, tools),
      ...createSceneDriver(ground, tools),
    }),
    routes: [...createCareItems(ground).routes, ...createAgenda(ground), ...createProgress(ground)],
    staff: [...keepingCurrent(ground), ...createHosting(ground).script],
  } satisfies Service
}
