import { madeFrom } from '#core/http/failure.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { newInList } from '#core/writes/new-in-list.ts'
import { CareError, type CareErrorCode, toCareError } from '../api/errors.ts'
import type { CareConnection, CareInvite } from '../api/records.ts'
import { type IssuedCode, withItsCode } from './issued-code.ts'

/** A code works once: this is what a repetition hears of it, also one by the browser itself. */
const SPENT: readonly CareErrorCode[] = [
  'CODE_USED',
  'CARE_INVITE_NOT_OPEN',
  'CARE_CONNECTION_EXISTS',
]

/** Codes that this person has tried to connect with. */
const usedCodes = new Set<string>()
onSignOut('stores', () => usedCodes.clear())

/**
 * For `catch`. A code that was used may have connected somebody, whatever became of the answer: nobody
 * may read of it that it was not found, as if it had been mistyped.
 */
export const explainUsed = (code: string) => (failure: unknown) => {
  const error = toCareError(failure)
  if (error.code !== 'CARE_INVITE_NOT_FOUND' || !usedCodes.has(code)) throw error
  throw madeFrom(error, new CareError('CODE_USED'))
}

interface Made<Words> {
  carries: Words
  /** Reads again what the write may have changed, also when its answer is lost. */
  refresh(): Promise<unknown>
}

interface Connecting<Words> extends Made<Words> {
  code: string
  send(): Promise<CareConnection>
  read(): Promise<CareConnection[]>
  /** Whether this code can have made the connection. */
  isOfThisCode(connection: CareConnection): boolean
}

/** Uses a code, which connects a practitioner and a child. */
export function connecting<Words>(
  using: Connecting<Words>,
): Write<CareConnection, string[], Words> {
  const { code, carries, send, read, isOfThisCode, refresh } = using
  return {
    ...newInList(
      read,
      (one) => one.kind === 'invite' && one.status === 'active' && isOfThisCode(one),
    ),
    carries,
    second: 'double',
    send() {
      usedCodes.add(code)
      return send()
        .catch(explainUsed(code))
        .finally(() => void refresh())
    },
    mayBeEcho: (failure) => SPENT.includes(toCareError(failure).code),
    refresh,
  }
}

interface Issuing<Words> extends Made<Words> {
  send(): Promise<CareInvite>
  openInvites(): Promise<CareInvite[]>
  isOwn(invite: CareInvite): boolean
}

/** Makes a code. One that the list shows without its letters is of no use to anybody. */
export function issuing<Words>(made: Issuing<Words>): Write<IssuedCode, string[], Words> {
  const { carries, send, openInvites, isOwn, refresh } = made
  const { known, find } = newInList(openInvites, (one) => one.code !== null && isOwn(one))
  return {
    carries,
    second: 'double',
    known,
    send: () =>
      send()
        .then(withItsCode)
        .finally(() => void refresh()),
    async find(sought) {
      const invite = await find(sought)
      return invite && withItsCode(invite)
    },
    refresh,
  }
}

const OVER: readonly CareErrorCode[] = ['CARE_CONNECTION_ENDED', 'CARE_CONNECTION_NOT_FOUND']

/** Succeeds when the connection no longer stands, whoever ended it. */
export async function endConnection(end: () => Promise<unknown>): Promise<true> {
  await end().catch((failure: unknown) => {
    if (!OVER.includes(toCareError(failure).code)) throw failure
  })
  return true
}
