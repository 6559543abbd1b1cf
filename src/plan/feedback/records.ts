/*
 * Describes pending feedback and builds it from the service's untyped reply. Without a usable
 * question set the whole result is null, whatever the items are. A row that lacks its id, delivery
 * time or service name is dropped by itself, so an empty list is still a valid result.
 */
import { trimmedName } from '#lib/direction-overrides.ts'
import { type Fields, fieldsOf, listOf, numberOrNull, textsOf, trimmedText } from '#lib/readers.ts'

/**
 * This order is also the order on screen. `normalizeQuestionSet` compares against the length, so a
 * key added here becomes a question the service must ask.
 */
export const FEEDBACK_RATING_KEYS = ['overall', 'manner', 'clarity', 'punctuality'] as const
const COMMENT_MAX_LENGTH = 2000

type RatingKey = (typeof FEEDBACK_RATING_KEYS)[number]

/** Each a whole number of the scale. */
export type FeedbackRatings = Record<RatingKey, number>

/** The centre and the child: a plan's owner and subject. */
export interface FeedbackScope {
  clinicId: string
  patientRef: string
}

export interface FeedbackQuestionSet {
  title: string
  /** There may be fewer labels than values. */
  scale: { min: number; max: number; labels: string[] }
  ratings: { key: RatingKey; text: string }[]
  comment: { text: string; maxLength: number } | null
}

export interface PendingFeedbackItem {
  sessionId: string
  deliveredAt: string
  serviceName: string
  practitionerName: string | null
}

export interface PendingFeedback {
  questionSet: FeedbackQuestionSet
  items: PendingFeedbackItem[]
}

/** Null unless all four ratings are asked: the service takes no feedback without them. */
function normalizeQuestionSet(value: unknown): FeedbackQuestionSet | null {
  const set = fieldsOf(value)
  const questions = listOf(set.questions, fieldsOf)
  // Key and kind must both match: a question `overall` of the kind `text` is no rating.
  const find = (key: string, kind: string) =>
    questions.find((question) => question.key === key && question.kind === kind)
  // Going through our own keys sets the order and leaves unknown questions out. If one text is
  // blank, 3 of 4 ratings remain and the set is refused below.
  const ratings = FEEDBACK_RATING_KEYS.flatMap((key) => {
    const text = trimmedText(find(key, 'rating')?.text)
    return text ? { key, text } : []
  })
  if (ratings.length < FEEDBACK_RATING_KEYS.length) return null

  const comment = find('comment', 'text')
  const text = trimmedText(comment?.text)
  const maxLength = numberOrNull(comment?.maxLength) ?? COMMENT_MAX_LENGTH
  return {
    title: trimmedText(set.title) ?? '',
    scale: { min: 1, max: 5, labels: textsOf(fieldsOf(set.scale).labels) },
    ratings,
    comment: text ? { text, maxLength } : null,
  }
}

function normalizeItem(value: unknown): PendingFeedbackItem | null {
  const row = fieldsOf(value)
  const [sessionId, deliveredAt] = [trimmedText(row.sessionId), trimmedText(row.deliveredAt)]
  const serviceName = trimmedText(row.serviceName)
  if (!sessionId || !deliveredAt || !serviceName) return null
  return {
    sessionId,
    deliveredAt,
    serviceName,
    practitionerName: trimmedName(row.practitionerName),
  }
}

export function normalizePendingFeedback(body: Fields): PendingFeedback | null {
  const questionSet = normalizeQuestionSet(body.questionSet)
  const items = listOf(body.items, normalizeItem)
  return questionSet && { questionSet, items }
}
