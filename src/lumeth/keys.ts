/** What peer care reads, by the keys with which `readAgain` asks for it. A key stands for all below it. */
export const lumethKeys = {
  window: (windowId: string) => ['lumeth', 'window', windowId] as const,
  windows: ['lumeth', 'windows'] as const,
  optIn: (personId: string) => ['lumeth', 'opt-in', personId] as const,
  careCard: (windowId: string) => ['lumeth', 'care-card', windowId] as const,
  compatibility: (windowId: string) => ['lumeth', 'compatibility', windowId] as const,
  history: (personId: string) => ['lumeth', 'history', personId] as const,
  /** Whichever lists of families are on the screen. */
  families: ['lumeth', 'families'] as const,
  connections: ['lumeth', 'families', 'connections'] as const,
  nearby: (hostsOnly: boolean) => ['lumeth', 'families', 'nearby', hostsOnly] as const,
  sharedProfile: (personId: string) => ['lumeth', 'shared-profile', personId] as const,
  hosts: ['lumeth', 'host'] as const,
  host: (uid: string) => ['lumeth', 'host', uid] as const,
  ownListing: ['lumeth', 'own-listing'] as const,
  verifications: ['lumeth', 'verifications'] as const,
  neighbourhoods: ['lumeth', 'neighbourhoods'] as const,
  map: ['lumeth', 'map'] as const,
  income: ['lumeth', 'income'] as const,
}
