import { type Attempt, type Outcome, checkedWrite as writeOnce } from '#lib/checked-write.ts'
import { isRetryableSkillsError } from './errors.ts'
import type { AssessmentResult, NodeStatus } from './records.ts'

export type { Attempt, Outcome }

export const checkedWrite = <Result>(
  attempt: Attempt,
  write: () => Promise<Result>,
  find: () => Promise<Result | null>,
  mayHaveArrived: (failure: unknown) => boolean = isRetryableSkillsError,
) => writeOnce(attempt, write, find, mayHaveArrived)

/** Read afterwards, an entry has no number by which a toast could take it back. */
export const foundEntry = (status: NodeStatus | null = null): AssessmentResult => ({
  summary: '',
  familySummary: '',
  seq: null,
  status,
})
