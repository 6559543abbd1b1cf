import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { practitionerAssistantKeys } from '../assistant/records.ts'

/** To be called when a client has come or gone: what the lists showed before must not be seen again. */
export async function markClientsStale(): Promise<void> {
  const { clients, active, ended } = practitionerAssistantKeys
  const stale = [queryKeys.care.practitioner, clients, active, ended]
  await Promise.all(stale.map((queryKey) => queryClient.resetQueries({ queryKey })))
}
