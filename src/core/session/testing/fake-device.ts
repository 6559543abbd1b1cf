import type { Clock } from '#core/page/clock.ts'
import { FifoMutex } from '#lib/fifo-mutex.ts'
import { createAuthClient } from '../auth-client.ts'
import { createSignOutRegistry } from '../on-sign-out.ts'
import { createSession, type SessionPage } from '../session.ts'

/** The browser's cross-tab locks: one holder at a time, in the order of asking. */
function createLocks(): Pick<LockManager, 'request'> {
  const mutex = new FifoMutex()
  let askers = 0
  const request = async (
    name: string,
    options: LockOptions,
    work: (lock: Lock | null) => unknown,
  ) => {
    if (options.ifAvailable && askers > 0) return work(null)
    askers++
    const turn = mutex.acquire()
    try {
      await Promise.race([
        turn,
        new Promise((_, reject) => {
          options.signal?.addEventListener('abort', () => reject(new Error('Gave up waiting')))
        }),
      ])
      return await work({ name, mode: 'exclusive' })
    } finally {
      askers--
      void turn.then((release) => release())
    }
  }
  return { request: request as LockManager['request'] }
}

/** One browser on one device: tabs that share what is stored, each with a session of its own. */
export function createFakeDevice(fetch: typeof globalThis.fetch, clock: Clock, authBase: string) {
  const stored = new Map<string, string>()
  const tabs = new Set<(key: string) => void>()
  const locks = createLocks()

  /**
   * A tab hears at once what another one stored, in the middle of that one's work: they run side by
   * side. One that sleeps hears it later; one that lags also reads the old values until then.
   */
  function openTab({ withLocks = true, hearsAfterMs = 0, lags = false } = {}) {
    const seen = lags ? new Map(stored) : stored
    let holds = 0
    const hear: ((key: string | null) => void)[] = []
    const see: (() => void)[] = []
    const catchUp = (key: string) => {
      const value = stored.get(key)
      if (value === undefined) seen.delete(key)
      else seen.set(key, value)
    }
    const tell = (key: string) => {
      catchUp(key)
      for (const listener of hear) listener(key)
    }
    const listen = (key: string) => {
      if (hearsAfterMs > 0) clock.setTimeout(() => tell(key), hearsAfterMs)
      else tell(key)
    }
    tabs.add(listen)

    const change = (key: string, value: string | null) => {
      if ((stored.get(key) ?? null) === value) return
      if (value === null) stored.delete(key)
      else stored.set(key, value)
      catchUp(key)
      for (const tab of tabs) if (tab !== listen) tab(key)
    }

    const page: SessionPage = {
      storage: () => ({
        getItem: (key) => seen.get(key) ?? null,
        setItem: (key, value) => change(key, value),
        removeItem: (key) => change(key, null),
      }),
      clock,
      locks: withLocks ? locks : undefined,
      hold() {
        holds++
        return () => holds--
      },
      onVisible: (listener) => see.push(listener),
      onStoredChange: (listener) => hear.push(listener),
    }
    const client = createAuthClient(authBase, fetch, clock)
    const registry = createSignOutRegistry()
    const session = createSession(page, client, registry)
    session.installRefreshScheduler()
    return {
      ...session,
      authApi: client.authApi,
      onSignOut: registry.onSignOut,
      isHeld: () => holds > 0,
      /** Somebody looks at the tab again. */
      show() {
        for (const listener of see) listener()
      },
      state: () => session.useAuthStore.getState(),
    }
  }

  return { stored, openTab }
}

export type FakeTab = ReturnType<ReturnType<typeof createFakeDevice>['openTab']>
