import { fieldsOf } from '#lib/readers.ts'
import {
  type GrowthTab,
  growthParentTab,
  growthSearchParams,
  growthTabOf,
} from '../growth/query.ts'

/** Marks an entry of the history that has another of the path right behind it. */
const growthNavState = { growth: true } as const

/** The router, as far as the path moves it. */
export interface PathHistory {
  push(query: Record<string, string>, state?: unknown): void
  replace(query: Record<string, string>, state?: unknown): void
  back(): void
  /** Leaves the path. */
  close(): void
}

/**
 * Where an entry of the history is, and the ways on from it. Whoever came by the path's own links
 * retraces them; whoever came by a link from outside climbs from ask to branch, map and today.
 */
export function growthNavigation(query: URLSearchParams, state: unknown, history: PathHistory) {
  const branch = query.get('branch') || null
  const screen = growthTabOf(query.get('tab'), branch)
  const { growth, from } = fieldsOf(state)
  const isInside = growth === true

  const open = (tab: GrowthTab, branchKey?: string | null, node?: string) =>
    history.push(growthSearchParams(tab, branchKey, node), { ...growthNavState, from: screen })

  return {
    screen,
    branch,
    /** The step whose sheet is open. */
    node: (branch && query.get('node')) || null,
    open,
    /** Opens a step's sheet over the screen that is shown. */
    openStep: (branchKey: string, node: string) =>
      open(screen, screen === 'branch' ? branch : branchKey, node),

    openLife: () => history.push({ section: 'daily_life' }),

    back(): void {
      const parent = growthParentTab(screen)
      if (isInside) history.back()
      else if (!parent) history.close()
      else history.replace(growthSearchParams(parent, parent === 'branch' ? branch : null))
    },

    /** Leads from the end of a branch's questions to the branch. */
    seeBranch(): void {
      if (isInside && from === 'branch') history.back()
      // What lies behind the entry stays the same, and so must its mark.
      else history.replace(growthSearchParams('branch', branch), state)
    },

    closeStep(): void {
      if (isInside) history.back()
      else history.replace(growthSearchParams(screen, branch))
    },
  }
}

export type GrowthNavigation = ReturnType<typeof growthNavigation>
