import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { practitionerAssistantKeys } from '../assistant/records.ts'

/** A client has come or gone. What the lists showed before must not be seen again, not even at first. */
export async function markClientsStale(): Promise<void> {
  const { clients, active, ended } = practitionerAssistantKeys
  const stale = [queryKeys.care.practitioner, clients, active, ended]
  await Promise.all(stale.map((queryKey) => queryClient.resetQueries({ queryKey })))
}
