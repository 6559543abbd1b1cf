import { featureFlags } from '../config/feature-flags.ts'
import type { Persona } from '../persona/model.ts'
import { trimTrailingSlashes } from './back-stack.ts'
import { isAtOrUnder } from './legacy-paths.ts'

export const TODAY_PATH = '/today'
export const MORE_PATH = '/more'
export const PRACTITIONER_HOME = '/practitioner'
const PRACTITIONER_TASKS = '/practitioner/tasks'
export const PRACTITIONER_CHAT = '/practitioner/chat'
export const PRACTITIONER_MORE = '/practitioner/more'

/** What an icon stands for; one meaning has one glyph, wherever it is drawn. */
export type NavIconRole =
  | 'centres'
  | 'chat'
  | 'connect'
  | 'journey'
  | 'more'
  | 'people'
  | 'planner'
  | 'rooms'
  | 'settings'
  | 'support'
  | 'tasks'
  | 'today'

type TabName = 'today' | 'chat' | 'child' | 'more' | 'clients' | 'tasks'

export interface NavTab {
  key: string
  labelKey: `nav.${'chats' | 'rooms' | 'journey' | 'plan' | 'settings'}` | `nav.tabs.${TabName}`
  to: string
  icon: NavIconRole
  isActive(path: string): boolean
}

const startsWith =
  (...starts: string[]) =>
  (path: string) =>
    starts.some((start) => path.startsWith(start))

const isElsewhere = startsWith('/settings', '/planner', '/journey', '/rooms')

/** The tabs of the family's home without the assistant's shell. */
const GUARDIAN_NAV_ITEMS: readonly NavTab[] = [
  {
    key: 'chats',
    labelKey: 'nav.chats',
    to: '/',
    icon: 'chat',
    isActive: (path) => !isElsewhere(path),
  },
  {
    key: 'rooms',
    labelKey: 'nav.rooms',
    to: '/rooms',
    icon: 'rooms',
    isActive: startsWith('/rooms'),
  },
  {
    key: 'journey',
    labelKey: 'nav.journey',
    to: '/journey',
    icon: 'journey',
    isActive: startsWith('/journey'),
  },
  {
    key: 'planner',
    labelKey: 'nav.plan',
    to: '/planner',
    icon: 'planner',
    isActive: startsWith('/planner'),
  },
  {
    key: 'settings',
    labelKey: 'nav.settings',
    to: '/settings',
    icon: 'settings',
    isActive: startsWith('/settings'),
  },
]

const isChat = (path: string) => path === '/' || startsWith('/chat/', '/room/', '/call/')(path)
const isToday = (path: string) => isAtOrUnder(path, TODAY_PATH)
const isJourney = (path: string) => isAtOrUnder(path, '/journey')

const GUARDIAN_CHAT_TAB: NavTab = {
  key: 'chat',
  labelKey: 'nav.tabs.chat',
  to: '/',
  icon: 'chat',
  isActive: isChat,
}

const GUARDIAN_TABS: readonly NavTab[] = [
  { key: 'today', labelKey: 'nav.tabs.today', to: TODAY_PATH, icon: 'today', isActive: isToday },
  GUARDIAN_CHAT_TAB,
  {
    key: 'child',
    labelKey: 'nav.tabs.child',
    to: '/journey',
    icon: 'journey',
    isActive: isJourney,
  },
  {
    key: 'more',
    labelKey: 'nav.tabs.more',
    to: MORE_PATH,
    icon: 'more',
    isActive: (path) => !isToday(path) && !isChat(path) && !isJourney(path),
  },
]

const isClients = (path: string) =>
  path === PRACTITIONER_HOME || startsWith('/practitioner/clients', '/practitioner/redeem')(path)
const isTasks = startsWith(PRACTITIONER_TASKS)
const isPractitionerChat = startsWith(PRACTITIONER_CHAT)

export const PRACTITIONER_TABS: readonly NavTab[] = [
  {
    key: 'clients',
    labelKey: 'nav.tabs.clients',
    to: PRACTITIONER_HOME,
    icon: 'people',
    isActive: isClients,
  },
  {
    key: 'tasks',
    labelKey: 'nav.tabs.tasks',
    to: PRACTITIONER_TASKS,
    icon: 'tasks',
    isActive: isTasks,
  },
  {
    key: 'chat',
    labelKey: 'nav.tabs.chat',
    to: PRACTITIONER_CHAT,
    icon: 'chat',
    isActive: isPractitionerChat,
  },
  {
    key: 'more',
    labelKey: 'nav.tabs.more',
    to: PRACTITIONER_MORE,
    icon: 'more',
    isActive: (path) =>
      path.startsWith('/practitioner/') &&
      !isClients(path) &&
      !isTasks(path) &&
      !isPractitionerChat(path),
  },
]

export function legacyNavItems(hasRooms = featureFlags.rooms()): readonly NavTab[] {
  return hasRooms ? GUARDIAN_NAV_ITEMS : GUARDIAN_NAV_ITEMS.filter(({ key }) => key !== 'rooms')
}

export function navTabsFor(persona: Persona): readonly NavTab[] {
  return persona === 'practitioner' ? PRACTITIONER_TABS : GUARDIAN_TABS
}

/** The tabs from which a step back leaves the app. The first one is home. */
export function rootTabsFor(persona: Persona): readonly [NavTab, ...NavTab[]] {
  return persona === 'practitioner'
    ? (PRACTITIONER_TABS as [NavTab, ...NavTab[]])
    : [GUARDIAN_CHAT_TAB]
}

export function activeTabFor(tabs: readonly NavTab[], path: string): NavTab | undefined {
  const trimmed = trimTrailingSlashes(path)
  return tabs.find((tab) => tab.isActive(trimmed))
}

export function isTabRootLocation(tabs: readonly NavTab[], path: string, query: string): boolean {
  if (query && query !== '?') return false
  const trimmed = trimTrailingSlashes(path)
  return tabs.some(({ to }) => to === trimmed)
}

/** A tab's first page that still lies below home: for guardians, all but the chat. */
export function isSecondaryTabRoot(persona: Persona, path: string, query: string): boolean {
  return (
    isTabRootLocation(navTabsFor(persona), path, query) &&
    !isTabRootLocation(rootTabsFor(persona), path, query)
  )
}

/** The page above, whatever the history holds. */
export function upLocationFor(persona: Persona, path: string, query: string): string {
  const tab = activeTabFor(navTabsFor(persona), path)
  return tab && !isTabRootLocation([tab], path, query) ? tab.to : rootTabsFor(persona)[0].to
}

/** Whether an online session is shown, which has the whole screen. */
export function isPlannerSessionPath(path: string): boolean {
  return path.startsWith('/planner/sessions/')
}

/**
 * Whether an online session or the stage of a live event is shown. Both have a dark header of their own, and
 * keys where offers would float.
 */
export function isStagePath(path: string): boolean {
  return isPlannerSessionPath(path) || /^\/rooms\/[^/]+\/live\//.test(path)
}
