import { samePersonCheck } from '#core/session/same-person.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { practitionerCareApi } from '../api/clients.ts'
import { CareError } from '../api/errors.ts'
import { endConnection } from '../shared/care-writes.ts'

/** Leaves every connection to one child's family. */
export function stopping(
  childRef: string | null,
  isChildGone: () => Promise<boolean>,
  api = practitionerCareApi,
): Write<true> {
  const own = async () => (await api.activeConnections()).filter((one) => one.childRef === childRef)
  return {
    carries: childRef,
    second: 'nothing',
    async known() {
      // The access rests on a connection that is not listed, and nothing here could end it.
      if ((await own()).length === 0 && !(await isChildGone())) throw new CareError('UNKNOWN')
    },
    async send() {
      const isSamePerson = samePersonCheck()
      let failure: unknown = null
      for (const { id } of await own()) {
        if (!isSamePerson()) throw new CareError('UNKNOWN')
        await endConnection(() => api.leave(id)).catch((one: unknown) => {
          failure = one
        })
      }
      if (failure) throw failure
      return true
    },
    find: async () => (await own()).length === 0 && (await isChildGone()),
  }
}
