/** One refresh at a time among all tabs: a refresh token can be spent only once. */
const REFRESH_LOCK = 'quorel-auth-refresh'

/** Runs work while no other tab refreshes; without waiting where there are no locks. */
export function createRefreshLock(locks: Pick<LockManager, 'request'> | undefined) {
  return async <T>(work: (hadToWait: boolean) => Promise<T>, signal?: AbortSignal): Promise<T> => {
    if (!locks) return work(false)
    let started = false
    const start = async (hadToWait: boolean) => {
      started = true
      return { result: await work(hadToWait) }
    }
    try {
      const done =
        (await locks.request(
          REFRESH_LOCK,
          { ifAvailable: true },
          (lock) => lock && start(false),
        )) ?? (await locks.request(REFRESH_LOCK, { signal }, () => start(true)))
      return done.result
    } catch (error) {
      if (started) throw error
      return work(false)
    }
  }
}
