import { SEEDED_ROOM } from '../../services/conference/seed/evening.ts'
import type { Lab } from '../../services/lab.ts'
import { EVENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, ELHAM, MARYAM } from '../../services/testing/people.ts'

/** Every address of the client, as its route table writes it. A test beside that table compares them. */
export const ADDRESSES = [
  '/login',
  '/login/legal/:doc',
  '/register',
  '/register/persona',
  '/kit',
  '/*',

  '/account-setup',
  '/account-setup/persona',
  '/care-invite/:target',
  '/settings/security',
  '/settings/account/deletion',
  '/clinic',
  '/clinic/*',
  '/journey/growth',
  '/journey/growth/*',
  '/chat',

  '/',
  '/chat/:conversationId',
  '/room/:roomId',
  '/call/:conversationId',
  '/family',
  '/today',
  '/more',
  '/rooms',
  '/rooms/*',
  '/rooms/:roomId',
  '/rooms/:roomId/events/:eventId',
  '/rooms/:roomId/live/:eventId',
  '/rooms/:roomId/details',
  '/rooms/:roomId/manage',
  '/journey',
  '/planner',
  '/planner/sessions/:stepId/live',
  '/settings',
  '/settings/delete',
  '/settings/income',
  '/settings/connections',
  '/settings/connections/clinics/:clinicId',
  '/settings/centres',
  '/legal/:doc',
  '/help/faq',
  '/support',
  '/kit/screen',

  '/practitioner',
  '/practitioner/tasks',
  '/practitioner/chat',
  '/practitioner/chat/:key',
  '/practitioner/more',
  '/practitioner/clinic',
  '/practitioner/clinic/:bookingId',
  '/practitioner/clients/:profileId',
  '/practitioner/redeem',
  '/practitioner/settings',
  '/practitioner/settings/delete',
  '/practitioner/legal/:doc',
  '/practitioner/support',
  '/practitioner/kit/screen',

  // From here a practitioner goes on in their family home.
  '/r/:roomId',
  '/events/:eventId',
]

/** An address at which there is something to see. */
export function seededAddress(pattern: string, { driver }: Lab): string {
  const [client] = driver.care.clientsOf(ELHAM)
  const ids: Record<string, string | undefined> = {
    doc: 'terms',
    target: 'practitioner',
    conversationId: driver.direct(MARYAM, AMIR),
    roomId: pattern.startsWith('/room/') ? SEEDED_ROOM : ROOMS.parents,
    eventId: pattern.startsWith('/events/') ? EVENTS.free : EVENTS.startable,
    stepId: 'nika-hosted',
    clinicId: 'baran',
    key: client?.childRef,
    profileId: client?.profileId,
    bookingId: 'elham-next',
  }
  return pattern.replace('*', 'unheard-of').replace(/:(\w+)/g, (_, name) => {
    const id = ids[name]
    if (!id) throw new Error(`No "${name}" is known for ${pattern}.`)
    return encodeURIComponent(id)
  })
}
