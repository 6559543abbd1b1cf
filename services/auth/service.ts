import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { codesSchema } from './codes.ts'
import { createDeletion, deletionObstaclesSchema } from './deletion.ts'
import { createAuthDriver } from './driver.ts'
import { createIdentity } from './identity.ts'
import { createLegal } from './legal.ts'
import { licenceSchema, licencesUnderReview, reviewLicence } from './practice.ts'
import { seedPeople } from './seed/people.ts'
import { createSignIn, registrationsSchema } from './sign-in.ts'

/** Who people are, and how they prove it. */
export function createAuth(ground: Ground) {
  return {
    base: BASES.authBaseUrl,
    schema: codesSchema + registrationsSchema + licenceSchema + deletionObstaclesSchema,
    seed: seedPeople,
    routes: [
      ...createSignIn(ground),
      ...createIdentity(ground),
      ...createDeletion(ground),
      ...createLegal(ground),
    ],
    driver: (tools) => createAuthDriver(ground, tools),
    staff: [
      {
        waiting: () => licencesUnderReview(ground),
        finish: (uid) => reviewLicence(ground, uid, 'verified'),
      },
    ],
  } satisfies Service
}
