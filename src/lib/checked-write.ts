/** "unsure": no answer came, and what is true could not be read either. */
export type Outcome<Result> =
  { kind: 'saved'; result: Result } | { kind: 'failed' | 'unsure'; failure: unknown }

export interface Attempt {
  /** What is shown may be behind what is true, so the write may have been made already. */
  isInDoubt: boolean
  isSamePerson(): boolean
}

/** Writes at most once. `find` reads what the write would have left behind, and null for nothing. */
export async function checkedWrite<Result>(
  { isInDoubt, isSamePerson }: Attempt,
  write: () => Promise<Result>,
  find: () => Promise<Result | null>,
  mayHaveArrived: (failure: unknown) => boolean,
): Promise<Outcome<Result>> {
  const look = () =>
    find().then(
      (result): Outcome<Result> | null => (result === null ? null : { kind: 'saved', result }),
      (failure): Outcome<Result> => ({ kind: 'unsure', failure }),
    )
  if (isInDoubt) {
    const earlier = await look()
    if (earlier) return earlier
    if (!isSamePerson()) return { kind: 'failed', failure: null }
  }
  try {
    return { kind: 'saved', result: await write() }
  } catch (failure) {
    const found = mayHaveArrived(failure) && isSamePerson() ? await look() : null
    return found ?? { kind: 'failed', failure }
  }
}
