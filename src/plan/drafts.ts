import { keepForms } from '#core/page/kept-forms.ts'
import type { FeedbackRatings, FeedbackScope } from './feedback/records.ts'

/** By step. */
export const taskDrafts = keepForms(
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

/** By child and session. */
export const feedbackDrafts = keepForms<FeedbackDraft>(
  { ratings: {}, comment: '' },
  ({ comment }) => comment,
)

export const feedbackSubject = ({ clinicId, patientRef }: FeedbackScope, sessionId = '') =>
  `${clinicId}/${patientRef}/${sessionId}`
