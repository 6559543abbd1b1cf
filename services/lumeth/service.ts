/*
 * Assembles peer care into one service with its schema, seed, routes, staff work and driver.
 * Payment runs in a circle: describing an unpaid window to its seeker opens an order with the
 * window's id as its subject, and once that is paid the till hands the subject back to `life.pay`.
 */
import { createTill, paymentUrl, screenUrl } from '../bank/orders.ts'
import { BASES } from '../ground/config.ts'
import type { Ground } from '../ground/ground.ts'
import type { Service } from '../ground/service.ts'
import { createLumethDriver } from './driver.ts'
import { createFamilies } from './families.ts'
import { createHosts } from './hosts.ts'
import { createWindowLife, screenOf } from './life.ts'
import { createPlaces } from './places.ts'
import { seedNeighbours } from './seed/neighbours.ts'
import { lumethSchema } from './store.ts'
import { windowRoutes } from './windows.ts'

/** Families that find each other nearby, and look after each other's children for some hours. */
export function createLumeth(ground: Ground) {
  const life = createWindowLife(ground)
  const hosts = createHosts(ground)
  const till = createTill(ground, 'lumeth', { onPaid: ({ subject }) => life.pay(subject) })

  // Called whenever an unpaid window is described to its seeker, so on reads as well as after
  // acts. A window without a price would be ordered at 0.
  const windows = windowRoutes(ground, (window, call) => {
    const { orderId } = till.open({
      uid: window.seekerUid,
      subject: window.id,
      title: 'هزینهٔ مراقبت',
      amountToman: window.priceToman ?? 0,
      returnUrl: screenUrl(call, screenOf(window)),
    })
    return paymentUrl(call.origin, orderId)
  })

  return {
    base: BASES.journeyApiBaseUrl,
    schema: lumethSchema,
    seed: seedNeighbours,
    routes: life.upToDate([
      ...createPlaces(ground).routes,
      ...createFamilies(ground).routes,
      ...hosts.routes,
      ...windows,
    ]),
    staff: [
      hosts.reviewDocuments,
      // A care group has to close even when nobody asks about its window.
      { waiting: () => life.due().map(({ id }) => id), finish: life.catchUp },
    ],
    driver: (tools) => createLumethDriver(ground, tools),
  } satisfies Service
}
