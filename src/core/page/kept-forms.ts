import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'
import { holdPageWhile } from './hold-while.ts'
import { isSameContent } from './same-content.ts'

/**
 * The unsent forms of one kind, by their subject. A sheet closes at a slip of the thumb, and a tab
 * is pressed by mistake: what was filled in outlasts both. Any text in `textOf` holds the page.
 */
export function keepForms<Form>(empty: Form, textOf: (form: Form) => string) {
  const useForms = create<ReadonlyMap<string, Form>>(() => new Map())
  const hasWords = (form: Form) => textOf(form).trim() !== ''
  holdPageWhile(useForms, (forms) => [...forms.values()].some(hasWords))
  onSignOut('words', () => useForms.setState(new Map(), true))
  return {
    useForm: (subject: string) => useForms((forms) => forms.get(subject)) ?? empty,
    formOf: (subject: string) => useForms.getState().get(subject) ?? empty,
    change: (subject: string, part: Partial<Form>) =>
      useForms.setState(
        (forms) => new Map(forms).set(subject, { ...(forms.get(subject) ?? empty), ...part }),
        true,
      ),
    /** Given what was `sent`, keeps a form that holds more by now: whoever is back may have gone on writing. */
    discard: (subject: string, sent?: Form) =>
      useForms.setState(
        (forms) =>
          new Map(
            [...forms].filter(
              ([key, form]) => key !== subject || (sent && !isSameContent(form, sent)),
            ),
          ),
        true,
      ),
    subscribe: useForms.subscribe,
    /** The subjects that somebody has written about. */
    written: () =>
      new Set([...useForms.getState()].flatMap(([key, form]) => (hasWords(form) ? key : []))),
    /** For a screen that shows what no form can show any more. */
    useAll: () => useForms(),
    /** Discards the forms of matters that were settled elsewhere: no screen is left that could show them. */
    discardSettled: (isSettled: (subject: string) => boolean) =>
      useForms.setState((forms) => new Map([...forms].filter(([key]) => !isSettled(key))), true),
  }
}
