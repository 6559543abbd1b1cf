import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { practitionerAssistantKeys } from '../assistant/records.ts'

/** A client has come or gone. What the lists showed before must not be seen again, not even at first. */
export function markClientsStale(): void {
  const { clients, active, ended } = practitionerAssistantKeys
  for (const queryKey of [queryKeys.care.practitioner, clients, active, ended]) {
    void queryClient.resetQueries({ queryKey })
  }
}
