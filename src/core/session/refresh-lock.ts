/** One refresh at a time among all tabs: a refresh token can be spent only once. */
const REFRESH_LOCK = 'quorel-auth-refresh'

/** Runs work while no other tab refreshes; without waiting where there are no locks. */
export function createRefreshLock(locks: Pick<LockManager, 'request'> | undefined) {
  return async <T>(work: () => Promise<T>, signal?: AbortSignal): Promise<T> => {
    if (!locks) return work()
    let started = false
    try {
      return await locks.request(REFRESH_LOCK, { mode: 'exclusive', signal }, () => {
        started = true
        return work()
      })
    } catch (error) {
      if (started) throw error
      return work()
    }
  }
}
