/** Options of reads that fail at once, offline too, and are made anew whenever their screen is opened. */
export const AT_ONCE = {
  staleTime: 0,
  retry: false,
  networkMode: 'always',
  refetchOnReconnect: true,
} as const
