import { assistantPageCards } from '#lib/messages/assistant-pages.ts'
import { featureFlags, isAssistantShell } from '../config/feature-flags.ts'
import { type PageLocation, trimTrailingSlashes } from './back-stack.ts'
import { isAtOrUnder } from './legacy-paths.ts'
import { type NavIconRole, TODAY_PATH } from './tabs.ts'

const connectTherapist = assistantPageCards['connect-therapist']

type Description =
  | 'today'
  | 'journey'
  | 'connectTherapist'
  | 'planner'
  | 'connections'
  | 'family'
  | 'rooms'
  | 'settings'
  | 'support'

type Label =
  | {
      ns: 'common'
      labelKey:
        | `nav.tabs.${'today' | 'child'}`
        | `nav.${'connectTherapist' | 'plan' | 'family' | 'rooms' | 'settings'}`
    }
  | { ns: 'settings'; labelKey: 'v1.rowConnections' | 'support.row' }

export type NavRow = Label & {
  key: string
  descriptionKey: `nav.descriptions.${Description}`
  to: string
  icon: NavIconRole
  /** Left out for what every deployment has. */
  shown?: () => boolean
  /** What waits there to be answered. */
  badge?: 'pendingInvitations' | 'familyInvitations'
  /** The pages below have rows of their own. */
  end?: true
}

export interface NavSection {
  key: string
  labelKey: `nav.sections.${'child' | 'family' | 'quorel' | 'account' | 'support'}`
  rows: readonly NavRow[]
}

/** Everything that lies beside the talk with the assistant. */
const NAV_SECTIONS: readonly NavSection[] = [
  {
    key: 'child',
    labelKey: 'nav.sections.child',
    rows: [
      {
        key: 'today',
        ns: 'common',
        labelKey: 'nav.tabs.today',
        descriptionKey: 'nav.descriptions.today',
        to: TODAY_PATH,
        icon: 'today',
        shown: () => isAssistantShell(),
      },
      {
        key: 'journey',
        ns: 'common',
        labelKey: 'nav.tabs.child',
        descriptionKey: 'nav.descriptions.journey',
        to: '/journey',
        icon: 'journey',
      },
      {
        key: 'connectTherapist',
        ns: 'common',
        labelKey: 'nav.connectTherapist',
        descriptionKey: 'nav.descriptions.connectTherapist',
        to: connectTherapist.target,
        icon: 'connect',
        shown: () => connectTherapist.isOffered(featureFlags),
      },
      {
        key: 'planner',
        ns: 'common',
        labelKey: 'nav.plan',
        descriptionKey: 'nav.descriptions.planner',
        to: '/planner',
        icon: 'planner',
      },
      {
        key: 'connections',
        ns: 'settings',
        labelKey: 'v1.rowConnections',
        descriptionKey: 'nav.descriptions.connections',
        to: '/settings/connections',
        icon: 'centres',
        badge: 'pendingInvitations',
      },
    ],
  },
  {
    key: 'family',
    labelKey: 'nav.sections.family',
    rows: [
      {
        key: 'family',
        ns: 'common',
        labelKey: 'nav.family',
        descriptionKey: 'nav.descriptions.family',
        to: '/family',
        icon: 'people',
        shown: featureFlags.familyMembers,
        badge: 'familyInvitations',
      },
    ],
  },
  {
    key: 'quorel',
    labelKey: 'nav.sections.quorel',
    rows: [
      {
        key: 'rooms',
        ns: 'common',
        labelKey: 'nav.rooms',
        descriptionKey: 'nav.descriptions.rooms',
        to: '/rooms',
        icon: 'rooms',
        shown: featureFlags.rooms,
      },
    ],
  },
  {
    key: 'account',
    labelKey: 'nav.sections.account',
    rows: [
      {
        key: 'settings',
        ns: 'common',
        labelKey: 'nav.settings',
        descriptionKey: 'nav.descriptions.settings',
        to: '/settings',
        icon: 'settings',
        end: true,
      },
    ],
  },
  {
    key: 'help',
    labelKey: 'nav.sections.support',
    rows: [
      {
        key: 'support',
        ns: 'settings',
        labelKey: 'support.row',
        descriptionKey: 'nav.descriptions.support',
        to: '/support',
        icon: 'support',
      },
    ],
  },
]

/** The sections and rows that this deployment offers. */
export function visibleNavSections(): NavSection[] {
  return NAV_SECTIONS.map((section) => ({
    ...section,
    rows: section.rows.filter(({ shown }) => shown?.() ?? true),
  })).filter(({ rows }) => rows.length > 0)
}

/** The one row that is marked. A row that leads into another row's page wins while it is shown. */
export function currentNavRow(
  sections: readonly NavSection[],
  { pathname, search }: PageLocation,
): NavRow | undefined {
  const path = trimTrailingSlashes(pathname)
  const query = new URLSearchParams(search)
  const matching = sections
    .flatMap(({ rows }) => rows)
    .filter(({ to, end }) => {
      const [target = to, asked] = to.split('?')
      const isOnPage = end ? path === target : isAtOrUnder(path, target)
      const parameters = [...new URLSearchParams(asked)]
      return isOnPage && parameters.every(([name, value]) => query.get(name) === value)
    })
  return matching.find(({ to }) => to.includes('?')) ?? matching[0]
}
