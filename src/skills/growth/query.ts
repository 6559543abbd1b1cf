import { oneOf } from '#lib/readers.ts'

/** The living profile's `view` that shows the growth path. */
export const growthView = 'growth'

/** The branch that the living profile's card of abilities opens. */
export const talkingBranch = 'expressive_language'

export type GrowthTab = 'today' | 'start' | 'map' | 'branch' | 'ask' | 'plan' | 'roadmap'

/** The screen for what an address says. "path" is another name for "branch". */
export function growthTabOf(tab: string | null | undefined, branch?: string | null): GrowthTab {
  if (tab === 'path' || tab === 'branch') return branch ? 'branch' : 'map'
  if (tab === 'ask') return branch ? 'ask' : 'map'
  return oneOf(['map', 'roadmap', 'start', 'plan'], tab) ?? 'today'
}

/** The whole query of a screen: nothing of the one before is kept. */
export function growthSearchParams(
  tab: GrowthTab | 'path' = 'today',
  branch?: string | null,
  node?: string | null,
): Record<string, string> {
  return {
    view: growthView,
    ...(tab !== 'today' && { tab: tab === 'path' ? growthTabOf(tab, branch) : tab }),
    ...(branch && { branch }),
    ...(node && { node }),
  }
}

/** Where "back" leads from a screen; null closes the path. */
export function growthParentTab(screen: GrowthTab): GrowthTab | null {
  if (screen === 'branch') return 'map'
  if (screen === 'ask') return 'branch'
  return screen === 'today' ? null : 'today'
}
