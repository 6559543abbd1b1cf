import { keepChanges } from '#core/page/kept-changes.ts'
import { isSameContent } from '#core/page/same-content.ts'
import type { HostListingFields } from '../api/records.ts'
import { answersOf, type ListingAnswers, withAnswers } from './listing.ts'

const SUBJECT = 'own'

/** What is written outlasts the form until it is saved: it is long, and buttons in it lead elsewhere. */
const drafts = keepChanges<ListingAnswers>()

export const touchedAnswers = () => drafts.changesOf(SUBJECT)?.typed
export const settleAnswers = (saved: ListingAnswers) => drafts.discard(SUBJECT, saved)

/** The listing as it stands, with what was touched laid over it. `sent`: what got no answer yet. */
export function useListingForm(listing: HostListingFields, sent: ListingAnswers | undefined) {
  const touched = drafts.useChanges(SUBJECT)?.typed ?? {}
  const touch = (answers: ListingAnswers) =>
    drafts.change(SUBJECT, answersOf(listing), answers, sent)
  return {
    form: withAnswers(listing, touched),
    touched,
    touch,
    edit(next: (now: HostListingFields) => HostListingFields): void {
      const now = withAnswers(listing, touchedAnswers() ?? {})
      const before = answersOf(now)
      const changed = Object.entries(answersOf(next(now))).filter(
        ([path, answer]) => !isSameContent(answer, before[path]),
      )
      touch(Object.fromEntries(changed))
    },
  }
}
