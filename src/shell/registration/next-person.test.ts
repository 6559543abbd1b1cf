import { expect, test, vi } from 'vitest'
import { createLab } from '../../../services/lab.ts'
import { ELHAM, SARA } from '../../../services/testing/people.ts'

const lab = createLab()
vi.stubGlobal('__QUOREL__', lab.config)
const stored = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
  removeItem: (key: string) => void stored.delete(key),
})
/** What was asked of the services, such as "PATCH /identity/me". */
let asked: string[] = []
vi.stubGlobal('fetch', (address: string, init: RequestInit = {}) => {
  asked.push(`${init.method ?? 'GET'} ${new URL(address).pathname}`)
  return lab.fetch(address, init)
})

const { PrivacyApi } = await import('#core/account/privacy.ts')
const { identityMeQueryKey } = await import('#core/cache/identity.ts')
const { queryClient } = await import('#core/cache/query-client.ts')
const { getPersonaService } = await import('#core/persona/persona-service.ts')
const { applySignIn } = await import('#core/persona/sign-in.ts')
const { currentAccessToken, session } = await import('#core/session/page-session.ts')
const { keepReturningAccount } = await import('../sign-in/after-sign-in.ts')
const { joinAs } = await import('./join.ts')
const { saveAccount } = await import('./save-account.ts')

const practice = {
  persona: 'practitioner',
  profession: 'speech_therapist',
  licenseNumber: '20418',
} as const
const name = { firstName: 'Sara', lastName: 'Azadi', country: 'IR' }
const membership = { isFurther: true, isHeld: false, isActive: false, onHeld() {} }

test.each([
  [
    'a persona after a date of birth',
    '/identity/me',
    () =>
      getPersonaService().completeRegistration({
        ...practice,
        held: false,
        birthDate: '1990-01-01',
      }),
  ],
  ['the switch to a new persona', '/identity/me/personas', () => joinAs(practice, membership)],
  ['a name', '/identity/me', () => saveAccount(currentAccessToken() ?? '', name)],
  ['the end of a deletion', '/account/deletion', keepReturningAccount],
])('%s is not the next person’s', async (_, path, work) => {
  applySignIn(lab.driver.signIn(SARA))
  await PrivacyApi.scheduleDeletion()
  let answer = () => {}
  const delay = new Promise<void>((resolve) => {
    answer = resolve
  })
  lab.driver.fault({ path, delay })
  const running = work().catch(() => {})
  await vi.waitFor(() => expect(asked.at(-1)).toContain(path))

  await session.logout()
  applySignIn(lab.driver.signIn(ELHAM))
  queryClient.setQueryData(identityMeQueryKey, { displayName: 'Elham' })
  asked = []
  answer()
  await running
  expect(asked.filter((call) => !call.startsWith('GET'))).toEqual([])
  expect(queryClient.getQueryData(identityMeQueryKey)).toEqual({ displayName: 'Elham' })
})
