import type { OpenPageTarget } from './assistant-markers.ts'

/** What a deployment offers. */
interface Switches {
  skills(): boolean
  assistantShell(): boolean
}

/** A page that the assistant can offer to open. */
export interface AssistantPageCard {
  target: string
  /** The key of its name, among the texts. */
  nameKey: 'today' | 'child' | 'connectTherapist' | 'centrePlan' | 'settings' | 'faq' | 'support'
  isOffered(on: Switches): boolean
}

const always = () => true

export const assistantPageCards: Readonly<Record<OpenPageTarget, AssistantPageCard>> = {
  today: {
    target: '/today',
    nameKey: 'today',
    isOffered: (on) => on.skills() && on.assistantShell(),
  },
  child: { target: '/journey', nameKey: 'child', isOffered: always },
  'connect-therapist': {
    target: '/journey?view=therapists&step=enter',
    nameKey: 'connectTherapist',
    isOffered: (on) => on.skills(),
  },
  'centre-plan': { target: '/planner', nameKey: 'centrePlan', isOffered: always },
  settings: { target: '/settings', nameKey: 'settings', isOffered: always },
  faq: { target: '/help/faq', nameKey: 'faq', isOffered: () => false },
  support: { target: '/support', nameKey: 'support', isOffered: always },
}

/** The card of a page, or null where the deployment does not offer it. */
export function pageCardFor(page: OpenPageTarget, on: Switches): AssistantPageCard | null {
  const card = assistantPageCards[page]
  return card.isOffered(on) ? card : null
}

const PAGE_PATHS = new Set(
  Object.values(assistantPageCards).map(({ target }) => target.replace(/\?.*$/, '')),
)

/** Whether this is the path of a page that the assistant can open, offered here or not. */
export function isAssistantPagePath(path: string): boolean {
  return PAGE_PATHS.has(path.length > 1 ? path.replace(/\/+$/, '') : path)
}
