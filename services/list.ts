/*
 * Fixes which services make up the lab, and in what order. `createLab` calls each creator once
 * with the same ground, then prepares the data from the results. Calls go through the services in
 * this order too, and the first one that gives an answer ends the search.
 */
import { createAccount } from './account/service.ts'
import { createAttachments } from './attachments/service.ts'
import { createAuth } from './auth/service.ts'
import { createBank } from './bank/service.ts'
import { createCalls } from './calls/service.ts'
import { createCare } from './care/service.ts'
import { createCentres } from './centres/service.ts'
import { createChat } from './chat/service.ts'
import { createClinic } from './clinic/service.ts'
import { createConference } from './conference/service.ts'
import { createFamilybot } from './familybot/service.ts'
import { createFinance } from './finance/service.ts'
import { createJourney } from './journey/service.ts'
import { createLive } from './live/service.ts'
import { createLumeth } from './lumeth/service.ts'
import { createNotifications } from './notifications/service.ts'
import { createPeople } from './people/service.ts'
import { createPlan } from './plan/service.ts'
import { createCommunityRooms } from './rooms/service.ts'
import { createSkills } from './skills/service.ts'
import { createSupport } from './support/service.ts'
import { createTiles } from './tiles/service.ts'

/** Seeds are laid in this order: a service stands below those whose data its seed builds on. */
export const SERVICES = [
  createAuth,
  createNotifications,
  createAttachments,
  createBank,
  createAccount,
  createJourney,
  createSkills,
  createCentres,
  createPlan,
  createClinic,
  createCare,
  createFamilybot,
  createSupport,
  createPeople,
  createChat,
  createLumeth,
  createFinance,
  createTiles,
  createConference,
  createCalls,
  createLive,
  createCommunityRooms,
] as const

/**
 * The union of what the creators return, so a service added to the list joins the type by itself.
 * The lab hands its driver the list under this type, and uses the plainer `Service` elsewhere.
 */
export type ListedService = ReturnType<(typeof SERVICES)[number]>
