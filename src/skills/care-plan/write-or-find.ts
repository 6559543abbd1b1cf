import { samePersonCheck } from '#core/session/same-person.ts'
import { isRetryableSkillsError } from '../api/errors.ts'

/**
 * A write that got no answer may have arrived. Before it counts as failed, `find` looks for what it
 * would have left behind: else the next tap would write it a second time.
 */
export async function writeOrFind<Result>(
  write: () => Promise<Result>,
  find: () => Promise<Result | undefined>,
): Promise<Result> {
  const isSamePerson = samePersonCheck()
  try {
    return await write()
  } catch (failure) {
    if (!isRetryableSkillsError(failure) || !isSamePerson()) throw failure
    const found = await find().catch(() => undefined)
    if (found === undefined) throw failure
    return found
  }
}
