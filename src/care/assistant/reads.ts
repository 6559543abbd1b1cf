/*
 * Defines the cached reads of the assistant as query options, so that screens using the same one
 * share its cache entry and timing.
 */
import { queryOptions } from '@tanstack/react-query'
import { practitionerCareApi } from '../api/clients.ts'
import { listPractitionerClients } from '../clients/clients.ts'
import { practitionerAssistantApi } from './api.ts'
import { practitionerAssistantKeys } from './records.ts'

/**
 * One minute, during which a newly mounted screen uses the cached answer without asking again.
 */
export const FRESH_MS = 60_000

/** Offline a read fails and says so, where it would else wait behind its skeleton. */
const READING = { staleTime: FRESH_MS, retry: 1, networkMode: 'always' } as const

export const consentRead = queryOptions({
  ...READING,
  queryKey: practitionerAssistantKeys.consent,
  queryFn: () => practitionerAssistantApi.getConsent(),
})

/**
 * The later staleTime overrides the shared one, so previews and unread counts are read again at
 * each mount.
 */
export const threadsRead = queryOptions({
  ...READING,
  queryKey: practitionerAssistantKeys.threads,
  queryFn: () => practitionerAssistantApi.listThreads(),
  staleTime: 0,
})

export const clientsRead = queryOptions({
  ...READING,
  queryKey: practitionerAssistantKeys.clients,
  queryFn: () => listPractitionerClients(),
})

export const activeRead = queryOptions({
  ...READING,
  queryKey: practitionerAssistantKeys.active,
  queryFn: () => practitionerCareApi.activeConnections(),
})

export const endedRead = queryOptions({
  ...READING,
  queryKey: practitionerAssistantKeys.ended,
  queryFn: () => practitionerCareApi.endedConnections(),
})

/**
 * Opening is a POST, but repeating it yields the same thread, so it can be cached as a read. The
 * reference does not go stale with time, and each client has a separate entry.
 */
export const threadRead = (clientRef: string | null) =>
  queryOptions({
    ...READING,
    queryKey: practitionerAssistantKeys.thread(clientRef),
    queryFn: () => practitionerAssistantApi.openThread(clientRef),
    staleTime: Number.POSITIVE_INFINITY,
  })
