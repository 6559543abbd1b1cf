import { samePersonCheck } from '#core/session/same-person.ts'
import { type CareError, toCareError } from '../api/errors.ts'
import type { CareConnection } from '../api/records.ts'

/** No answer came, or only that of a server on the way. */
const mayHaveArrived = ({ status }: CareError) => status === null || status === 408 || status >= 500

/** Gives the connection that stands, which an earlier attempt may have made. */
export type Connect = (send: () => Promise<CareConnection>) => Promise<CareConnection>

/**
 * For the attempts to use one code. A code works once: after an attempt whose answer was lost, the
 * next is told "not found" although the practitioner has access. So the connections are asked, and
 * one that was not there before is success.
 */
export function prepareConnecting(
  read: () => Promise<CareConnection[]>,
  isOfThisCode: (connection: CareConnection) => boolean,
): Connect {
  const isSamePerson = samePersonCheck()
  const readStanding = () =>
    read().then(
      (all) => all.filter((one) => one.status === 'active' && isOfThisCode(one)),
      () => null,
    )
  // Read while the offer is being looked at, so that the button does not wait for it.
  const readAhead = readStanding()
  let before: CareConnection[] | null = null
  let isInDoubt = false

  async function arrived(): Promise<CareConnection | undefined> {
    const known = before
    if (!isInDoubt || !known || !isSamePerson()) return undefined
    return (await readStanding())?.find(({ id }) => !known.some((one) => one.id === id))
  }

  return async (send) => {
    if (!isInDoubt) before ??= (await readAhead) ?? (await readStanding())
    if (!isSamePerson()) throw toCareError(null)
    try {
      return await send()
    } catch (failure) {
      isInDoubt ||= mayHaveArrived(toCareError(failure))
      const connection = await arrived()
      if (!connection) throw failure
      return connection
    }
  }
}

/** Succeeds when the connection no longer stands, whoever ended it. */
export async function endConnection(
  id: string,
  end: (id: string) => Promise<unknown>,
  read: () => Promise<CareConnection[]>,
): Promise<void> {
  const isSamePerson = samePersonCheck()
  const hasEnded = () =>
    read().then(
      (all) => !all.some((one) => one.id === id && one.status === 'active'),
      () => false,
    )
  try {
    await end(id)
  } catch (failure) {
    const error = toCareError(failure)
    if (error.code === 'CARE_CONNECTION_ENDED' || error.code === 'CARE_CONNECTION_NOT_FOUND') return
    if (!(mayHaveArrived(error) && isSamePerson() && (await hasEnded()))) throw error
  }
}
