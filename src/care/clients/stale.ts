import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { practitionerAssistantKeys } from '../assistant/records.ts'

/** A client has come or gone. The assistant has lists of its own, which would not know. */
export function markClientsStale(): void {
  const { clients, ended } = practitionerAssistantKeys
  for (const queryKey of [queryKeys.care.practitioner, clients, ended]) {
    void queryClient.invalidateQueries({ queryKey })
  }
}
