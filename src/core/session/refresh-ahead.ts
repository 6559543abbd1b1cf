import type { Clock } from '../page/clock.ts'
import { isRefusal, isTransientAuthError } from './auth-errors.ts'
import { type RefreshRecord, restLeft, tokenExpiry } from './claims.ts'

/** The refresh runs this long before the access token ends. */
const LEAD_MS = 120_000
const MIN_DELAY_MS = 15_000
/** The wait after a failure that may pass. */
const TRANSIENT_RETRY_MS = 60_000

interface RefreshAheadParts {
  clock: Clock
  storedToken(): string | null
  storedRecord(): RefreshRecord | undefined
  refresh(): Promise<string>
  /** The session can't be kept. */
  onRefusal(): Promise<unknown>
}

/** Renews the access token before it runs out, so that no call has to wait for that. */
export function createRefreshAhead(parts: RefreshAheadParts) {
  const { clock, storedToken, refresh, onRefusal } = parts
  let timer: unknown = null

  const timeLeft = (expiry: number) =>
    Math.max(expiry * 1000 - clock.now() - LEAD_MS, restLeft(parts.storedRecord(), clock.now()))

  function runIn(delayMs: number): void {
    clock.clearTimeout(timer)
    timer = clock.setTimeout(() => void run(), delayMs)
  }

  function schedule(token: string | null): void {
    clock.clearTimeout(timer)
    const expiry = token ? tokenExpiry(token) : null
    if (expiry !== null) runIn(Math.max(timeLeft(expiry), MIN_DELAY_MS))
  }

  async function run(): Promise<void> {
    try {
      // The new token arms the next refresh, through the store.
      await refresh()
    } catch (error) {
      clock.clearTimeout(timer)
      if (isTransientAuthError(error)) runIn(TRANSIENT_RETRY_MS)
      else if (isRefusal(error)) await onRefusal()
    }
  }

  /** Timers stand still in a hidden page. To be called when it can be seen again. */
  function catchUp(): void {
    const token = storedToken()
    if (!token) return
    const expiry = tokenExpiry(token)
    if (expiry !== null && timeLeft(expiry) <= 0) void run()
    else schedule(token)
  }

  return { schedule, run, catchUp }
}
