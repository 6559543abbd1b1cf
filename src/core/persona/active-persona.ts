import type { QueryClient } from '@tanstack/react-query'
import { useMemo } from 'react'
import { identityMeQueryKey, useIdentityMe } from '../cache/identity.ts'
import { queryClient } from '../cache/query-client.ts'
import type { IdentityMe } from '../session/auth-client.ts'
import { tokenApc } from '../session/claims.ts'
import { useAccessToken, useAuthStore } from '../session/page-session.ts'
import { apcForPersona, type Persona, personaFromApc, personaStateOf } from './model.ts'

/** The personas of the signed-in account, and the one that is in force. */
export function usePersonas() {
  const { data: me, isSuccess } = useIdentityMe()
  const apc = tokenApc(useAccessToken())
  return useMemo(() => ({ ...personaStateOf(me, apc), isLoaded: isSuccess }), [me, apc, isSuccess])
}

/** Forgets what was read as the other persona; only the account itself stays. */
export function purgeForPersonaSwitch(cache: QueryClient, persona: Persona): void {
  const queries = cache.getQueryCache()
  const identity = queries.find({ queryKey: identityMeQueryKey })
  for (const query of queries.findAll({ predicate: (query) => query !== identity })) {
    // A screen that stays open holds on to its read, even to a removed one: empty it first.
    query.reset()
    queries.remove(query)
  }
  const account = { queryKey: identityMeQueryKey, exact: true }
  // An answer to the old token would bring the old persona back.
  void cache.cancelQueries(account)
  cache.setQueryData<IdentityMe>(
    identityMeQueryKey,
    (me) => me && { ...me, apc: apcForPersona(persona) },
  )
  void cache.invalidateQueries(account)
}

// The persona changes here, or in another tab whose token this one takes over. Stores tell their
// subscribers before any screen is drawn again, so no screen shows the other persona's reads.
useAuthStore.subscribe((now, before) => {
  if (now.token === before.token || now.userId !== before.userId) return
  const persona = personaFromApc(tokenApc(now.token))
  if (persona && persona !== personaFromApc(tokenApc(before.token))) {
    purgeForPersonaSwitch(queryClient, persona)
  }
})
