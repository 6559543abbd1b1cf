/*
 * Plays a persona switch against the lab's services and looks at the query cache at the moment the
 * token changes. The second test goes on from the session that the first one leaves behind, signed
 * in as a practitioner, so their order matters.
 */
import { QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { createLab } from '../../../services/lab.ts'

const lab = createLab()
vi.stubGlobal('__QUOREL__', lab.config)
vi.stubGlobal('fetch', lab.fetch)

/**
 * Imported only after the stubs, so that whatever these modules read while loading comes from the
 * lab; static imports would run first.
 */
const { identityMeQueryKey } = await import('../cache/identity.ts')
const { queryClient } = await import('../cache/query-client.ts')
const { tokenApc } = await import('../session/claims.ts')
const { authApi, session, useAuthStore } = await import('../session/page-session.ts')
await import('./active-persona.ts')
const { getPersonaService } = await import('./persona-service.ts')
const { applySignIn } = await import('./sign-in.ts')

const PHONE = '+989121110006'
const journey = ['journey', 'persons']
const cachedPersona = () => queryClient.getQueryData<{ apc: string }>(identityMeQueryKey)?.apc

/**
 * With a `staleTime` of 0, `fetchQuery` asks the service again even when an account is cached.
 */
const readIdentity = {
  queryKey: identityMeQueryKey,
  queryFn: () => authApi.getMe(useAuthStore.getState().token ?? ''),
  staleTime: 0,
}

test('a change of persona forgets the reads of the other one, before anything is drawn', async () => {
  queryClient.setQueryData(journey, 'read by nobody')
  applySignIn(lab.driver.signIn(PHONE))
  await session.refreshAccessToken()
  // Neither step is a switch: the sign-in changes the user too, and the refresh keeps the persona.
  expect(queryClient.getQueryData(journey)).toBe('read by nobody')

  await queryClient.fetchQuery(readIdentity)
  // Stands for a screen that stays open; being disabled, it does not fetch the read again once
  // that is emptied.
  const openScreen = new QueryObserver(queryClient, { queryKey: journey, enabled: false })
  openScreen.subscribe(() => {})
  let arrive = () => {}
  const late = new Promise<void>((resolve) => {
    arrive = resolve
  })
  // Holds back the account's answer, so that a read begun as guardian is still under way during
  // the switch.
  lab.driver.fault({ path: '/identity/me', delay: late })
  const asked = queryClient.fetchQuery(readIdentity)

  const drawn: unknown[] = []
  // Subscribed after the listener that purges, and so called after it: this sees the cache as a
  // screen would.
  const stop = useAuthStore.subscribe(() => {
    drawn.push([
      cachedPersona(),
      queryClient.getQueryData(journey),
      openScreen.getCurrentResult().data,
    ])
  })
  await getPersonaService().switchTo('practitioner')
  stop()
  expect(drawn).toEqual([['practitioner', undefined, undefined]])

  // What was asked as a guardian is answered only now.
  arrive()
  await asked
  // Gives the late answer time to do its harm, if it could still reach the cache.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(cachedPersona()).toBe('practitioner')
})

test('a refresh at the same time takes over the new persona', async () => {
  const switched = getPersonaService().switchTo('guardian')
  const refreshed = session.refreshAccessToken()
  await switched
  expect(tokenApc(await refreshed)).toBe('family')
  expect(tokenApc(session.currentAccessToken())).toBe('family')
})
