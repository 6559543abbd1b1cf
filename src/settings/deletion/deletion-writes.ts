import { wasRefused } from '#core/http/failure.ts'
import type { Persona } from '#core/persona/model.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import type { DeletionApi } from './deletion-api.ts'
import {
  cancelErrorKind,
  classifyDeletionError,
  type DeletionErrorKind,
} from './deletion-failures.ts'
import {
  pendingDeletionFor,
  withoutPendingDeletions,
  withPendingDeletion,
} from './pending-deletions.ts'

/** "abandoned": whoever asked has signed out meanwhile, and the next person hears nothing of it. */
export type DeletionOutcome = 'done' | 'abandoned' | DeletionErrorKind

type AccountChange = (me: IdentityMe | undefined) => IdentityMe | undefined

interface CachedAccount {
  userId(): string | null
  /** Changes what the screens show at once, and has the account read anew. */
  change(change: AccountChange): void
}

interface Result {
  outcome: DeletionOutcome
  change?: AccountChange
}

/**
 * A write that fails may have happened: its answer was lost, or the network sent it twice and the
 * second found the code spent. So the account is read before anybody is told that it did not.
 */
export function createDeletionWrites(api: DeletionApi, account: CachedAccount) {
  const readAccount = () => api.readAccount().catch(() => undefined)

  async function schedule(persona: Persona, code: string): Promise<Result> {
    try {
      const entry = await api.schedule(persona, code)
      return { outcome: 'done', change: (me) => withPendingDeletion(me, entry) }
    } catch (error) {
      const held = await readAccount()
      const entry = pendingDeletionFor(held, persona)
      if (entry) return { outcome: 'done', change: (me) => withPendingDeletion(me, entry) }
      const isKnown = held !== undefined || wasRefused(error)
      return { outcome: isKnown ? classifyDeletionError(error) : 'schedule_unconfirmed' }
    }
  }

  async function cancel(persona: Persona): Promise<Result> {
    try {
      await api.cancel(persona)
    } catch (error) {
      if (wasRefused(error)) return { outcome: cancelErrorKind(error) }
      const held = await readAccount()
      if (!held) return { outcome: 'cancel_unconfirmed' }
      if (pendingDeletionFor(held, persona)) return { outcome: 'failed' }
    }
    return { outcome: 'done', change: (me) => withoutPendingDeletions(me, persona) }
  }

  async function settle(write: Promise<Result>): Promise<DeletionOutcome> {
    const asker = account.userId()
    const { outcome, change = (me) => me } = await write
    if (account.userId() !== asker) return 'abandoned'
    account.change(change)
    return outcome
  }

  return {
    schedule: (persona: Persona, code: string) => settle(schedule(persona, code)),
    cancel: (persona: Persona) => settle(cancel(persona)),
  }
}
