/*
 * Asks families about sessions that were delivered and stores one reply for each. deliveredTo is
 * the gate for every route: it checks the family's link to the patient at the centre, then gives
 * the patient's sessions that have a report. The pending route shows those without feedback,
 * together with the questions in the chosen language. Answering and skipping both go through
 * answer, which writes to the session itself, so either one takes it off the pending list.
 */
import { createCentreStore, familyOf, notFound } from '../centres/store.ts'
import { language, optional, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, route } from '../ground/router.ts'
import { BY_ID, conflict } from '../journey/store.ts'
import { byStart, createSteps, type Session } from '../plan/steps.ts'

/**
 * Told to the client in the question set and enforced on the body, so the two can't drift apart.
 */
const LONGEST_COMMENT = 1000

/**
 * The keys under `ratings` go out as question keys and must match the fields that the POST body
 * takes. Labels run from the lowest mark to the highest, five for a scale of 1 to 5.
 */
const WORDING = {
  fa: {
    title: 'این جلسه چطور بود؟',
    labels: ['خیلی بد', 'بد', 'متوسط', 'خوب', 'خیلی خوب'],
    ratings: {
      overall: 'در کل از جلسه چقدر راضی بودید؟',
      manner: 'رفتار درمانگر با فرزندتان چطور بود؟',
      clarity: 'توضیح‌های درمانگر چقدر روشن بود؟',
      punctuality: 'وقت‌شناسی مرکز چطور بود؟',
    },
    comment: 'چیز دیگری هست که بخواهید بگویید؟',
  },
  en: {
    title: 'How was this session?',
    labels: ['Very poor', 'Poor', 'Fair', 'Good', 'Very good'],
    ratings: {
      overall: 'How was the session overall?',
      manner: 'How was the practitioner with your child?',
      clarity: 'How clear were the explanations?',
      punctuality: 'How punctual was the centre?',
    },
    comment: 'Is there anything else you would like to say?',
  },
}

/**
 * Typed by the Persian wording, so another language must have the same shape. The questions follow
 * the order of the keys in `ratings`, with the comment last.
 */
const questionSetOf = ({ title, labels, ratings, comment }: typeof WORDING.fa) => ({
  title,
  scale: { min: 1, max: 5, labels },
  questions: [
    ...Object.entries(ratings).map(([key, text]) => ({ key, kind: 'rating', text })),
    { key: 'comment', kind: 'text', text: comment, maxLength: LONGEST_COMMENT },
  ],
})

interface Scope {
  clinicId: string
  patientRef: string
}

/** What families say of the sessions that a centre has delivered. */
export function createFeedback(ground: Ground) {
  const { linkOf } = createCentreStore(ground)
  const { sessions } = createSteps(ground)

  function deliveredTo(caller: Caller, { clinicId, patientRef }: Scope): Session[] {
    const link = linkOf(familyOf(caller), patientRef)
    // Without a link, `link?.clinicId` is undefined and differs from the given id, so this also
    // covers null. A wrong centre and a link that has ended get the same 404.
    if (link?.clinicId !== clinicId || link.endedAt) throw notFound('CONNECTION_NOT_FOUND')
    return sessions.where((one) => one.patientRef === patientRef && one.report)
  }

  function answer(caller: Caller, scope: Scope, id: string, feedback: Session['feedback']): void {
    const session = deliveredTo(caller, scope).find((one) => one.id === id)
    // A session that exists but has no report yet is answered like an unknown one.
    if (!session) throw notFound('SESSION_NOT_FOUND')
    // 'skipped' is as truthy as a set of ratings, so whichever comes first is final.
    if (session.feedback) throw conflict('FEEDBACK_ALREADY_GIVEN', 'It was dealt with')
    sessions.change(id, { feedback })
  }

  const base = '/v1/family/session-feedback'
  const scope = { clinicId: text(), patientRef: text() }
  const rating = wholeNumber(1, 6)
  const ratings = { overall: rating, manner: rating, clarity: rating, punctuality: rating }
  const comment = optional(
    text(new RegExp(`^.{1,${LONGEST_COMMENT}}$`, 's'), 'must be as short as the question says'),
  )

  // The pending list runs from the latest start to the earliest. When an answer is stored,
  // clinicId and patientRef are split off first, so the feedback holds just the ratings and the
  // comment.
  return [
    route(
      'GET',
      `${base}/pending`,
      { bearer: true, query: { ...scope, locale: language } },
      ({ caller, query }) => ({
        questionSet: questionSetOf(WORDING[query.locale]),
        items: deliveredTo(caller, query)
          .filter(({ feedback }) => !feedback)
          .sort(byStart)
          .reverse()
          .map(({ id, report, title, practitioner }) => ({
            sessionId: id,
            deliveredAt: report?.deliveredAt,
            serviceName: title,
            practitionerName: practitioner,
          })),
      }),
    ),

    route(
      'POST',
      `${base}/:id`,
      { ...BY_ID, body: { ...scope, ...ratings, comment } },
      ({ caller, params, body: { clinicId, patientRef, ...said } }) =>
        answer(caller, { clinicId, patientRef }, params.id, said),
    ),

    route('POST', `${base}/:id/skip`, { ...BY_ID, body: scope }, ({ caller, params, body }) =>
      answer(caller, body, params.id, 'skipped'),
    ),
  ]
}
