import { identityMeQueryKey, invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { authApi, session, useAuthStore } from '#core/session/page-session.ts'
import { createDeletionApi } from './deletion-api.ts'
import { createDeletionWrites } from './deletion-writes.ts'

export const accountDeletionApi = createDeletionApi(authApi, session, systemClock)

export const deletionWrites = createDeletionWrites(accountDeletionApi, {
  userId: () => useAuthStore.getState().userId,
  change(change) {
    queryClient.setQueryData(identityMeQueryKey, change)
    void invalidateIdentityMe()
  },
})
