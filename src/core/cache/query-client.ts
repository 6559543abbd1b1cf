import { onlineManager, QueryClient } from '@tanstack/react-query'
import { statusOf } from '../http/failure.ts'
import { isNotAvailableHere } from '../http/not-available.ts'
import { onSignOut } from '../session/on-sign-out.ts'

const RETRIES = 3

/** The service has understood the question and said no; asking again changes nothing. */
function isFinal(error: unknown): boolean {
  if (isNotAvailableHere(error)) return true
  const status = statusOf(error)
  return status !== null && status >= 400 && status < 500
}

/** The one cache of what the services answered. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      staleTime: 30_000,
      gcTime: 300_000,
      retry: (failures, error) => failures < RETRIES && !isFinal(error),
      retryDelay: (attempt) => Math.min(1000 * 2 ** attempt, 30_000),
      refetchOnWindowFocus: true,
      refetchOnMount: true,
      refetchOnReconnect: true,
    },
    mutations: { retry: false },
  },
})

// The cache reads again when the network returns, but takes every page to have started with one.
globalThis.addEventListener?.('online', () => onlineManager.setOnline(false), { once: true })

onSignOut('stores', () => queryClient.clear())
