import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { FeedbackRatings } from './feedback/records.ts'

/** The forms of one kind, by their subject. A sheet closes at a slip of the thumb: they outlast it. */
function createDrafts<Form>(empty: Form, textOf: (form: Form) => string) {
  const useDrafts = create<ReadonlyMap<string, Form>>(() => new Map())
  holdPageWhile(useDrafts, (drafts) => [...drafts.values()].some((form) => textOf(form).trim()))
  onSignOut('stores', () => useDrafts.setState(new Map(), true))
  return {
    useDraft: (id: string) => useDrafts((drafts) => drafts.get(id)) ?? empty,
    change: (id: string, part: Partial<Form>) =>
      useDrafts.setState(
        (drafts) => new Map(drafts).set(id, { ...(drafts.get(id) ?? empty), ...part }),
        true,
      ),
    discard: (id: string) =>
      useDrafts.setState((drafts) => new Map([...drafts].filter(([key]) => key !== id)), true),
  }
}

/** By step. */
export const taskDrafts = createDrafts(
  {
    note: '',
    /** One for all attempts: a send that got no answer may have been recorded. */
    writeKey: '',
    /** A send has met with no clear answer: if the task turns completed, that was its doing. */
    mayBeRecorded: false,
  },
  ({ note }) => note,
)

interface FeedbackDraft {
  ratings: Partial<FeedbackRatings>
  comment: string
}

/** By session. */
export const feedbackDrafts = createDrafts<FeedbackDraft>(
  { ratings: {}, comment: '' },
  ({ comment }) => comment,
)
