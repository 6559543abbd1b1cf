/*
 * Asks a family what the child does and stores the answers as events. There are two ways of
 * asking: starting questions across the branches, with follow-ups once those run out, and a search
 * within one branch. No place in the questioning is stored; the open question is worked out from
 * `standing()` at each call. A posted answer is therefore held against the question open at that
 * moment, recorded, and the next one is worked out from the changed standing.
 */
import { numeral, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import { BY_ID, conflict } from '../journey/store.ts'
import type { Step } from './map.ts'
import type { Place } from './standing.ts'
import { summariesOf } from './summaries.ts'
import { clientEventId, PROFILE, type Visit, visit } from './visit.ts'

/** A client reads on at once after "I don't know", and must not be handed the same question. */
const ASK_AGAIN_MS = 10_000

const FINDINGS = { yes: 'seen', sometimes: 'emerging', no: 'not_yet', dont_know: null } as const

/** The starting questions reach across a child's life before they come back to language. */
const ASKED_FIRST = [
  'expressive_language',
  'receptive_language',
  'play_social_participation',
  'motor',
  'fine_motor',
  'eating_mealtime',
  'dressing_hygiene',
  'sensory_regulation',
]

const answerFields = {
  nodeKey: text(),
  questionIndex: oneOf(0, 1),
  answer: oneOf('yes', 'sometimes', 'no', 'dont_know'),
  clientEventId,
}

/**
 * The index sent out here comes back with the answer and tells the two kinds apart: 0 for a first
 * question, 1 for a follow-up.
 */
const questionOn = (step: Step, followUp = false) => ({
  branch: step.branch,
  branchTitle: step.branchTitle,
  nodeKey: step.key,
  questionIndex: followUp ? 1 : 0,
  text: followUp ? `در هفتهٔ گذشته هم دیده‌اید که ${step.does}؟` : `${step.does}؟`,
  asker: 'parent',
  achievedWhen: followUp ? 'دست‌کم یک بار آن را دیده‌اید.' : 'بیشتر وقت‌ها و بدون کمک انجامش می‌دهد.',
  emergingWhen: followUp ? null : 'گاهی یا با کمک شما انجامش می‌دهد.',
  followUp,
})

/** The middle of what is usual by now, from where both ways are short. */
const firstStepToAsk = ({ started, due }: Place) =>
  started ? undefined : due[Math.floor((due.length - 1) / 2)]?.step

/**
 * The search asks about the last step in `toSearch` and ends with null when that list is empty.
 * `remainingMax` is the length of the list, so it counts the question being handed out.
 */
function baselineQuestionOf({ toSearch, events }: Place) {
  const state = toSearch.at(-1)
  if (!state) return null
  const asked = events.filter(({ type }) => type === 'baseline_answered').length
  return { ...questionOn(state.step), asked, remainingMax: toSearch.length }
}

/** The starting questions, one to a branch, and the search down a branch after a "not yet". */
export function questionRoutes(ground: Ground) {
  /** Asked for one branch, it goes on beyond the most that a start may have. */
  function triageOf(at: Visit, max: number, branch?: string) {
    const { places, events } = at.standing(branch)
    const asked = events.filter(({ type }) => type === 'triage_answered').length
    const restsSince = branch ? ground.clock.now() - ASK_AGAIN_MS : 0
    // `firstStepToAsk` takes the lower middle: of six due steps index 2, the third. With none due
    // the index is -1, which finds nothing, and the branch drops out.
    const open = places
      .filter((place) => !place.events.some((e) => e.detail === 'dont_know' && e.at > restsSince))
      .flatMap((place) => firstStepToAsk(place) ?? [])
    const inTurn = ASKED_FIRST.flatMap((key) => open.filter((step) => step.branch === key))
    // Branches outside `ASKED_FIRST` get their turn only when none of the listed ones is open.
    // Once `asked` reaches `max`, no first question is left and the follow-ups begin, unless a
    // branch was named.
    const first = branch || asked < max ? (inTurn[0] ?? open[0]) : undefined
    const pending = places.flatMap(({ toFollowUp }) => toFollowUp?.step ?? [])
    const step = first ?? pending[0]
    // Follow-ups do not add to `asked`, so the position stays at the top during them: 8 of 8, not
    // 9.
    const position = Math.min(asked + 1, max)
    return {
      question: step ? { ...questionOn(step, !first), position, max } : null,
      asked,
      max,
      done: !step,
      pending: pending.map((step) => step.branch),
    }
  }

  const placeOn = (at: Visit, branch: string) => at.standing(branch).places[0] as Place

  const max = numeral(1, 51)
  const query = { max, branch: optional(text()) }
  const onBranch = { bearer: true, params: { id: text(), branch: text() } } as const

  return [
    route('GET', `${PROFILE}/triage/next`, { ...BY_ID, query }, ({ caller, params, query }) =>
      triageOf(visit(ground, caller, params.id), query.max, query.branch),
    ),

    route(
      'POST',
      `${PROFILE}/triage/answer`,
      { ...BY_ID, query, body: answerFields },
      ({ caller, params, query, body }) => {
        const at = visit(ground, caller, params.id)
        at.allow('guardian', 'confirm')
        // The checks must stay inside this callback. After the first writing the question is no
        // longer open, so the same answer sent again would meet a conflict instead of its earlier
        // reply.
        return at.once(body, () => {
          const { nodeKey, answer } = body
          const step = at.step(nodeKey)
          const place = placeOn(at, step.branch)
          const followsUp = body.questionIndex === 1
          // Steps are compared as objects, not by key, so `at.step` and the place must hand out
          // the same instance. If no follow-up is waiting, the right side is undefined and the
          // answer is refused.
          if (step !== (followsUp ? place.toFollowUp?.step : firstStepToAsk(place))) {
            throw conflict('TRIAGE_BRANCH_ANSWERED', 'This was answered meanwhile')
          }
          if (!followsUp && !query.branch && triageOf(at, query.max).asked >= query.max) {
            throw conflict('TRIAGE_DONE', 'The starting questions are over')
          }
          const finding = FINDINGS[answer]
          // `andBelow` follows the answer, not the finding: a "yes" to a follow-up is stored as
          // emerging and still carries 1.
          const event = at.record({
            type: followsUp ? 'follow_up_answered' : 'triage_answered',
            nodeKey,
            // Seen once in a week is still being learned.
            finding: followsUp && answer === 'yes' ? 'emerging' : finding,
            andBelow: Number(answer === 'yes' || answer === 'sometimes'),
            detail: answer,
          })
          const { question, done } = triageOf(at, query.max, query.branch)
          return { next: question, done, ...summariesOf(step, event) }
        })
      },
    ),

    route(
      'POST',
      `${PROFILE}/triage/undo`,
      { ...BY_ID, query: { max }, body: { clientEventId } },
      ({ caller, params, query, body }) => {
        const at = visit(ground, caller, params.id)
        at.allow('guardian', 'confirm')
        return at.once(body, () => {
          // Only the caller's own answers are candidates, so one guardian can't undo another's.
          // Repeated calls walk back one answer at a time; baseline answers don't match the
          // pattern and stay.
          const last = at
            .standing()
            .events.filter(({ type }) => /^(triage|follow_up)_/.test(type))
            .findLast(({ actorUid }) => actorUid === caller.uid)
          if (!last) throw conflict('TRIAGE_NOTHING_TO_UNDO', 'You have given no answer')
          at.step(last.nodeKey)
          at.retract(last)
          const { pending, ...step } = triageOf(at, query.max)
          return step
        })
      },
    ),

    route('GET', `${PROFILE}/baseline/:branch/next`, onBranch, ({ caller, params }) => ({
      question: baselineQuestionOf(placeOn(visit(ground, caller, params.id), params.branch)),
    })),

    route(
      'POST',
      `${PROFILE}/baseline/:branch/answer`,
      { ...onBranch, body: { ...answerFields, questionIndex: oneOf(0) } },
      ({ caller, params, body }) => {
        const at = visit(ground, caller, params.id)
        at.allow('guardian', 'confirm')
        return at.once(body, () => {
          const { nodeKey, answer } = body
          // A finished search gives null here, so a late answer is refused just like one about the
          // wrong step.
          if (baselineQuestionOf(placeOn(at, params.branch))?.nodeKey !== nodeKey) {
            throw conflict('BASELINE_NOT_ASKED', 'This is not the open question')
          }
          const event = at.record({
            type: 'baseline_answered',
            nodeKey,
            finding: FINDINGS[answer],
            andBelow: Number(answer === 'yes' || answer === 'sometimes'),
            detail: answer,
          })
          // The place must be read anew after the recording; the one used for the check above
          // still holds the old search.
          const next = baselineQuestionOf(placeOn(at, params.branch))
          return { next, ...summariesOf(at.step(nodeKey), event) }
        })
      },
    ),
  ]
}
