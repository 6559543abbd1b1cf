import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

export interface Draft {
  text: string
  isSending: boolean
}

/** Is given a profile's id or a child's reference, whichever the form goes by. */
type IsGone = (child: string) => boolean

const kinds: ((isGone: IsGone) => void)[] = []

/** Of children who are no clients any more: such a form can be neither sent nor cancelled. */
export function discardDrafts(isGone: IsGone): void {
  for (const discard of kinds) discard(isGone)
}

/**
 * The forms of one kind, by child and step. A sheet closes at a slip of the thumb, so they outlast
 * it, and so does the knowledge that one is on its way or may have arrived.
 */
export function createDrafts<Form extends Draft>() {
  const useDrafts = create<ReadonlyMap<string, Form>>(() => new Map())
  holdPageWhile(useDrafts, (drafts) =>
    [...drafts.values()].some(({ text, isSending }) => isSending || text.trim()),
  )
  onSignOut('stores', () => useDrafts.setState(new Map(), true))
  const drop = (isDropped: (key: string) => boolean) =>
    useDrafts.setState((drafts) => new Map([...drafts].filter(([key]) => !isDropped(key))), true)
  kinds.push((isGone) => drop((key) => isGone(key.slice(0, key.indexOf('/')))))

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each kind, at load.
  return function useDraft(key: string, empty: Form) {
    return {
      draft: useDrafts((drafts) => drafts.get(key)) ?? empty,
      change: (part: Partial<Form>) =>
        useDrafts.setState(
          (drafts) => new Map(drafts).set(key, { ...(drafts.get(key) ?? empty), ...part }),
          true,
        ),
      discard: () => drop((one) => one === key),
    }
  }
}
