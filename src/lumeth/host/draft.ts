import { keepChanges } from '#core/page/kept-changes.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { useLatest } from '#ui/use-latest.ts'
import type { HostListingFields } from '../api/records.ts'
import { answersOf, type ListingAnswers, withAnswers } from './listing.ts'

const OWN = 'own'

/** What is written outlasts the form until it is saved: it is long, and buttons in it lead elsewhere. */
const drafts = keepChanges<ListingAnswers>()

export const typedAnswers = () => drafts.changesOf(OWN)
export const settleAnswers = (saved: ListingAnswers) => drafts.discard(OWN, saved)

interface Write {
  carries: ListingAnswers | undefined
  hasFailed: boolean
  discard(): void
}

/** The listing as it stands, with what was touched laid over it. */
export function useListingForm(listing: HostListingFields, write: Write) {
  const typed = drafts.useChanges(OWN)
  // A photo may be ready long after the form was drawn, and know neither what is saved by then nor what was refused.
  const latest = useLatest({ ...write, listing })
  const { carries } = write
  return {
    form: withAnswers(listing, { ...carries, ...typed }),
    touched: { ...carries, ...typed },
    edit(next: (now: HostListingFields) => HostListingFields): void {
      const { listing, carries, hasFailed, discard } = latest.current
      const touched = { ...carries, ...typedAnswers() }
      const now = withAnswers(listing, touched)
      const before = answersOf(now)
      const changed = Object.entries(answersOf(next(now))).filter(
        ([path, answer]) => !isSameContent(answer, before[path]),
      )
      const answers = { ...touched, ...Object.fromEntries(changed) }
      drafts.change(OWN, answersOf(listing), answers, hasFailed ? undefined : carries)
      if (hasFailed) discard()
    },
  }
}
