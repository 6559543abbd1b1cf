import { type ChildFormValue, NO_CHILD } from '#account/child/child-form.ts'
import type { Talks } from '#account/child/records.ts'
import { keepForms } from '#core/page/kept-forms.ts'

export interface TypedChild extends ChildFormValue {
  talks: Talks | null
  /** Whoever comes back goes on where they had sent the child. */
  wasSent: boolean
}

/** What is typed in the wizard, by child. */
export const typedChildren = keepForms<TypedChild>(
  { ...NO_CHILD, talks: null, wasSent: false },
  ({ firstName, lastName }) => firstName + lastName,
)
export const NEW_CHILD = ''
