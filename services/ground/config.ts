import type { Switches } from './ground.ts'

/** Where each service lies on the services' origin, by its key in `/config.js`. */
export const BASES = {
  // A path here would be taken for a part of the sockets' namespaces.
  apiBaseUrl: '',
  authBaseUrl: '/auth',
  uploaderBaseUrl: '/uploads',
  notificationBaseUrl: '/notifications',
  journeyApiBaseUrl: '/journey',
  planApiBaseUrl: '/plan',
  clinicApiBaseUrl: '/clinic',
  skillsApiBaseUrl: '/skills',
} as const

/** Below the uploader: what is sent here is measured as it goes by, and never held in memory. */
export const MEASURING_STORAGE = '/measured'

/** These two lie on the page's own origin, where the client looks for them by itself. */
export const SAME_ORIGIN_BASES = { finance: '/api/finance', familybot: '/api/familybot' } as const

export const DEFAULT_SWITCHES: Switches = {
  lumeth: true,
  assistantShell: false,
  rooms: true,
  familyMembers: true,
  skills: true,
  showDevOtp: true,
}

/** What `/config.js` tells a page that finds the services at this origin. */
export function clientConfig(servicesOrigin: string, switches: Switches) {
  const addresses = Object.entries(BASES).map(([key, base]) => [key, `${servicesOrigin}${base}`])
  return {
    ...(Object.fromEntries(addresses) as Record<keyof typeof BASES, string>),
    lumethEnabled: switches.lumeth,
    assistantShellEnabled: switches.assistantShell,
    roomsEnabled: switches.rooms,
    familyMembersEnabled: switches.familyMembers,
    skillsIntegrationEnabled: switches.skills,
    showDevOtp: switches.showDevOtp,
  }
}
