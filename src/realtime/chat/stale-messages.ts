/** Part of a conversation, by the sequences of its messages. */
export interface Stretch {
  from: number
  below: number
}

/** Remembers which messages may have changed since they were read. */
export function createStaleMessages() {
  let stale: readonly Stretch[] = []

  return {
    markAll(): void {
      stale = [{ from: 0, below: Number.MAX_SAFE_INTEGER }]
    },

    /** These are as the service has them. */
    clear({ from, below }: Stretch): void {
      stale = stale
        .flatMap((each) => [
          { from: each.from, below: Math.min(each.below, from) },
          { from: Math.max(each.from, below), below: each.below },
        ])
        .filter((each) => each.from < each.below)
    },

    /** The end of what is stale among these messages; 0 if nothing is. */
    endWithin({ from, below }: Stretch): number {
      const ends = stale
        .filter((each) => each.from < below && each.below > from)
        .map((each) => Math.min(each.below, below))
      return Math.max(0, ...ends)
    },
  }
}
