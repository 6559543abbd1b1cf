import { samePersonCheck } from '#core/session/same-person.ts'
import { practitionerCareApi } from '../api/clients.ts'
import { CareError } from '../api/errors.ts'
import { endConnection } from '../shared/connecting.ts'

/**
 * For the attempts to stop working with one child's family. Finding no connection is success once
 * one has been left, or when the child is gone; else the access rests on one that is not listed.
 */
export function prepareStopping(
  childRef: string | null,
  isChildGone: () => Promise<boolean>,
  api = practitionerCareApi,
) {
  let hasBegun = false
  return async (): Promise<void> => {
    const isSamePerson = samePersonCheck()
    const own = (await api.activeConnections()).filter((one) => one.childRef === childRef)
    if (own.length === 0 && !hasBegun && !(isSamePerson() && (await isChildGone()))) {
      throw new CareError('UNKNOWN')
    }
    for (const { id } of own) {
      if (!isSamePerson()) throw new CareError('UNKNOWN')
      hasBegun = true
      await endConnection(id, api.leave, api.activeConnections)
    }
  }
}
