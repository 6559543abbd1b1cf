import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { HostListingFields } from '../api/records.ts'
import { isSameListing, withLaterEdits } from './listing.ts'

interface Draft {
  /** The listing over which it was written. */
  from: HostListingFields
  form: HostListingFields
}

/** What is written outlasts the form until it is saved: it is long, and buttons in it lead elsewhere. */
const useDraft = create<{ draft: Draft | null }>(() => ({ draft: null }))

/** The draft laid over what the service has now (`kept`), perhaps from another device. */
function formOver(kept: HostListingFields, { draft }: { draft: Draft | null }): HostListingFields {
  return draft ? withLaterEdits(draft.from, draft.form, kept) : kept
}

export function useListingForm(kept: HostListingFields) {
  const form = formOver(kept, useDraft())
  const change = (from: HostListingFields, next: (now: HostListingFields) => HostListingFields) =>
    useDraft.setState((state) => ({ draft: { from, form: next(formOver(kept, state)) } }))
  return {
    form,
    edit: (next: (now: HostListingFields) => HostListingFields) => change(kept, next),
    /** The service has taken the form as it was sent, and answers with what it keeps of it. */
    settle: (sent: HostListingFields, answer: HostListingFields) =>
      change(answer, (now) => withLaterEdits(sent, now, answer)),
  }
}

holdPageWhile(useDraft, ({ draft }) => draft !== null && !isSameListing(draft.from, draft.form))
onSignOut('stores', () => useDraft.setState({ draft: null }))
