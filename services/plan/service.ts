import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { careItemsSchema, createCareItems } from './care-items.ts'
import { createPlanDriver } from './driver.ts'
import { seedNikasTasks } from './seed/tasks.ts'

/** What is planned for a child. */
export function createPlan(ground: Ground) {
  return {
    base: BASES.planApiBaseUrl,
    schema: careItemsSchema,
    seed: seedNikasTasks,
    driver: (tools) => createPlanDriver(ground, tools),
    routes: createCareItems(ground).routes,
    unfinished: ['/v1/persons/', '/v1/steps/', '/v1/bookings', '/v1/family', '/v1/me/'],
  } satisfies Service
}
