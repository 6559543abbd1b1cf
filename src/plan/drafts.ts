import { keepForms } from '#core/page/kept-forms.ts'
import type { FeedbackRatings, FeedbackScope } from './feedback/records.ts'

/** What is typed about a home task, by step. */
export const taskDrafts = keepForms({ note: '' }, ({ note }) => note)

/** What is typed in a request to a centre, by centre. */
export const centreRequests = keepForms({ message: '' }, ({ message }) => message)

export interface FeedbackDraft {
  ratings: Partial<FeedbackRatings>
  comment: string
}

/** What is filled in about a session, by `feedbackSubject`. */
export const feedbackDrafts = keepForms<FeedbackDraft>(
  { ratings: {}, comment: '' },
  ({ comment }) => comment,
)

export const feedbackSubject = ({ clinicId, patientRef }: FeedbackScope, sessionId = '') =>
  `${clinicId}/${patientRef}/${sessionId}`
