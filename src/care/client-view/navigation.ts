import { fieldsOf, oneOf } from '#lib/readers.ts'
import type { PathHistory } from '#skills/path/navigation.ts'

type ClientTab = 'map' | 'branch' | 'ask' | 'life' | 'tasks'

function clientTab(tab: string | null, branch: string | null): ClientTab {
  return (
    oneOf<ClientTab>(['life', 'tasks'], tab) ??
    (branch ? oneOf<ClientTab>(['branch', 'ask'], tab) : null) ??
    'map'
  )
}

const clientTabQuery = (tab: ClientTab, branch?: string | null, node?: string) => ({
  ...(tab !== 'map' && { tab }),
  ...(branch && { branch }),
  ...(node && { node }),
})

/**
 * Where an entry of the history is, and the ways on from it. The mark `client` says that another
 * entry of this view lies right behind it; without it, "back" climbs from ask to branch and map.
 */
export function clientNavigation(query: URLSearchParams, state: unknown, history: PathHistory) {
  const branch = query.get('branch') || null
  const tab = clientTab(query.get('tab'), branch)
  const isInside = fieldsOf(state).client === true

  return {
    tab,
    branch,
    /** The step whose sheet is open. */
    node: ((tab === 'map' || tab === 'branch') && branch && query.get('node')) || null,

    openClientTab: (next: ClientTab, branchKey?: string, node?: string) =>
      history.push(clientTabQuery(next, branchKey, node), { client: true }),

    clientBack(): void {
      if (isInside) history.back()
      else if (tab === 'ask') history.replace(clientTabQuery('branch', branch))
      else if (tab !== 'map') history.replace(clientTabQuery('map'))
      else history.close()
    },

    /** Leads from the last question to the branch. What lies behind the entry stays, and so does its mark. */
    seeBranch: () => history.replace(clientTabQuery('branch', branch), state),

    closeStep(): void {
      if (isInside) history.back()
      else history.replace(clientTabQuery(tab, branch))
    },
  }
}

export type ClientNavigation = ReturnType<typeof clientNavigation>
