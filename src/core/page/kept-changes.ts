import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'
import { holdPageWhile } from './hold-while.ts'
import { isSameContent } from './same-content.ts'

type Key<Fields> = keyof Fields & string

/**
 * The unsaved changes of the forms of one kind, by their record. Only the fields that somebody has
 * touched are kept: the others may be corrected by somebody else before this form is sent.
 */
export function keepChanges<Fields extends object>() {
  const useAll = create<ReadonlyMap<string, Partial<Fields>>>(() => new Map())
  holdPageWhile(useAll, (all) => all.size > 0)
  onSignOut('words', () => useAll.setState(new Map(), true))

  const changesOf = (subject: string) => useAll.getState().get(subject)

  /** Keeps what is not settled of the changes. */
  function keep(
    subject: string,
    changes: Partial<Fields>,
    isSettled: (field: Key<Fields>) => boolean,
  ): void {
    const left = Object.entries(changes).filter(([field]) => !isSettled(field as Key<Fields>))
    const next = new Map(useAll.getState())
    if (left.length > 0) next.set(subject, Object.fromEntries(left) as Partial<Fields>)
    else next.delete(subject)
    useAll.setState(next, true)
  }

  return {
    useChanges: (subject: string) => useAll((all) => all.get(subject)),
    changesOf,
    /**
     * `record` is what stands there now. A field that holds the same again counts as untouched, unless it was
     * `sent` and got no answer: that, or what was sent before it, may still take the place of the record's.
     */
    change(
      subject: string,
      record: Fields,
      part: Partial<Fields>,
      sent: Partial<Fields> = {},
    ): void {
      const changes = { ...changesOf(subject), ...part }
      keep(
        subject,
        changes,
        (field) => !(field in sent) && isSameContent(changes[field], record[field]),
      )
    },
    /** Given what was `saved`, discards only the fields that still hold just that. */
    discard(subject: string, saved?: Partial<Fields>): void {
      const changes = changesOf(subject)
      if (!changes) return
      keep(
        subject,
        changes,
        (field) => !saved || (field in saved && isSameContent(changes[field], saved[field])),
      )
    },
    /** Discards what was typed for records that are gone: no form is left that could show it. */
    discardSettled: (isSettled: (subject: string) => boolean) =>
      useAll.setState((all) => new Map([...all].filter(([key]) => !isSettled(key))), true),
  }
}

export type KeptChanges<Fields extends object> = ReturnType<typeof keepChanges<Fields>>
