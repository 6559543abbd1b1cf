import { readAgain } from '#core/cache/read-again.ts'

const path = ['growth', 'path'] as const

/** What the growth path reads, by the keys with which `readAgain` asks for it. */
export const growthKeys = {
  path,
  day: (profileId: string, today: string) => [...path, 'day', profileId, today] as const,
  map: (profileId: string) => [...path, 'map', profileId] as const,
  branch: (profileId: string, branch: string) => [...path, 'branch', profileId, branch] as const,
  roadmap: (profileId: string) => [...path, 'roadmap', profileId] as const,
  plan: (profileId: string, today: string) => [...path, 'plan', profileId, today] as const,
  history: (profileId: string, nodeKey: string) =>
    [...path, 'history', profileId, nodeKey] as const,
  confirmations: (profileId: string) => [...path, 'confirmations', profileId] as const,
  givenTasks: (childRef: string) => [...path, 'given-tasks', childRef] as const,
  /** The tasks that a practitioner gave, with what the families have shown: of all clients, then of one. */
  allTasks: [...path, 'all-tasks'] as const,
  clientTasks: (childRef: string | null) => [...path, 'client-tasks', childRef] as const,
  /** The profile that belongs to a child of the journey. */
  profile: (personId: string) => ['growth', 'profile', personId] as const,
  step: (profileId: string, branch: string, nodeKey: string) =>
    ['growth', 'step', profileId, branch, nodeKey] as const,
  client: (profileId: string) => ['growth', 'client', profileId] as const,
  life: (profileId: string) => ['growth', 'life', profileId] as const,
  lifeSection: (personId: string) => ['growth', 'life-section', personId] as const,
}

/** To be called after a write: whichever screen of a path is shown by then may tell of what was changed. */
export const readPathAgain = () => readAgain(path)

/** To be called after something was taken back, which may show in any step that is open by then. */
export const readGrowthAgain = () => readAgain(['growth'])
