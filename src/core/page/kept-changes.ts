import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'
import { holdPageWhile } from './hold-while.ts'
import { isSameContent } from './same-content.ts'

export interface Changes<Fields> {
  typed: Partial<Fields>
  /** What these fields held when they were first touched. */
  over: Partial<Fields>
}

type Key<Fields> = keyof Fields & string

const keysOf = <Fields extends object>(fields: Partial<Fields>) =>
  Object.keys(fields) as Key<Fields>[]

function without<Fields extends object>(
  { typed, over }: Changes<Fields>,
  isSettled: (field: Key<Fields>) => boolean,
): Changes<Fields> | null {
  const left = keysOf(typed).filter((field) => !isSettled(field))
  const pick = (from: Partial<Fields>) =>
    Object.fromEntries(left.map((field) => [field, from[field]])) as Partial<Fields>
  return left.length > 0 ? { typed: pick(typed), over: pick(over) } : null
}

/**
 * The unsaved changes of the forms of one kind, by their record. Only the fields that somebody has
 * touched are kept: the others may be corrected by somebody else before this form is sent.
 */
export function keepChanges<Fields extends object>() {
  const useAll = create<ReadonlyMap<string, Changes<Fields>>>(() => new Map())
  holdPageWhile(useAll, (all) => all.size > 0)
  onSignOut('stores', () => useAll.setState(new Map(), true))

  function keep(subject: string, changes: Changes<Fields> | null): void {
    useAll.setState((all) => {
      const next = new Map(all)
      if (changes) next.set(subject, changes)
      else next.delete(subject)
      return next
    }, true)
  }

  const changesOf = (subject: string) => useAll.getState().get(subject)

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
      const { typed, over } = changesOf(subject) ?? { typed: {}, over: {} }
      const changes = {
        typed: { ...typed, ...part },
        over: { ...Object.fromEntries(keysOf(part).map((f) => [f, record[f]])), ...over },
      }
      keep(
        subject,
        without<Fields>(
          changes,
          (field) => !(field in sent) && isSameContent(changes.typed[field], record[field]),
        ),
      )
    },
    /** Given what was `saved`, discards only the fields that still hold just that. */
    discard(subject: string, saved?: Partial<Fields>): void {
      const changes = changesOf(subject)
      if (!changes) return
      const isSettled = (field: Key<Fields>) =>
        !saved || (field in saved && isSameContent(changes.typed[field], saved[field]))
      keep(subject, without(changes, isSettled))
    },
    /** Discards what was typed for records that are gone: no form is left that could show it. */
    discardSettled: (isSettled: (subject: string) => boolean) =>
      useAll.setState((all) => new Map([...all].filter(([key]) => !isSettled(key))), true),
  }
}

export type KeptChanges<Fields extends object> = ReturnType<typeof keepChanges<Fields>>
