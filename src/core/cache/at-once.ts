/** A failure is shown at once, offline too, and whoever opens a screen gets a fresh read. */
export const AT_ONCE = {
  staleTime: 0,
  retry: false,
  networkMode: 'always',
  refetchOnReconnect: true,
} as const
