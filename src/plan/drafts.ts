import { keepForms } from '#core/page/kept-forms.ts'
import type { FeedbackRatings, FeedbackScope } from './feedback/records.ts'

/** By step. */
export const taskDrafts = keepForms({ note: '' }, ({ note }) => note)

/** By centre. */
export const centreRequests = keepForms({ message: '' }, ({ message }) => message)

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
