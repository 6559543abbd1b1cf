import { wasRefused } from '#core/http/failure.ts'
import { newClientEventId } from '#lib/write-ids.ts'
import type { TriageAnswer, TriageQuestion } from '../api/records.ts'

export const questionKey = ({ nodeKey, questionIndex }: TriageQuestion) =>
  `${nodeKey}#${questionIndex}`

export interface Asking {
  kind: 'asking'
  question: TriageQuestion
}

/** Finds what is shown next, and changes nothing. It calls no further once it is not wanted. */
type Read<View> = (isWanted: () => boolean) => Promise<View>

/** Where a screen's questions come from. A write gives the read that has to follow it. */
export interface QuestionSource<Open extends Asking, Done extends { kind: 'done' }> {
  first: Read<Open | Done>
  answer(
    open: Open,
    answer: TriageAnswer,
    eventId: string,
  ): Promise<{ canBeTakenBack: boolean; next: Read<Open | Done> }>
  undo(eventId: string): Promise<Read<Open | Done>>
}

export type Move = TriageAnswer | 'previous'

export interface QuestionFlowState<View> {
  view: View | { kind: 'loading' } | { kind: 'error' }
  busy: boolean
  failed: boolean
  /**
   * A move that failed, but has reached the service or may have. What is shown may be over, so only
   * this move can be made; made again, it goes on where it stopped.
   */
  unfinished: Move | null
  canGoBack: boolean
  /** The answer that the shown question had before "Previous" brought it back. */
  earlier: TriageAnswer | null
}

interface GivenAnswer {
  key: string
  answer: TriageAnswer
}

/** Asks, answers and takes back. However often a move is tried, the service gets it once. */
export function createQuestionFlow<Open extends Asking, Done extends { kind: 'done' }>(
  source: QuestionSource<Open, Done>,
  onFailure: (failure: unknown) => void,
) {
  type View = Open | Done
  type State = QuestionFlowState<View>

  let state: State = {
    view: { kind: 'loading' },
    busy: false,
    failed: false,
    unfinished: null,
    canGoBack: false,
    earlier: null,
  }
  const given: GivenAnswer[] = []
  let takenBack: GivenAnswer | undefined
  let attempt: { eventId: string; next?: Read<View> } | null = null
  let epoch = 0
  const listeners = new Set<() => void>()

  function show(change: Partial<State>): void {
    state = { ...state, ...change }
    for (const listener of listeners) listener()
  }

  function arriveAt(view: View): void {
    const key = view.kind === 'asking' ? questionKey(view.question) : null
    attempt = null
    show({
      view,
      busy: false,
      unfinished: null,
      canGoBack: given.length > 0,
      earlier: takenBack?.key === key ? takenBack.answer : null,
    })
  }

  function wantedUntilClosed(): () => boolean {
    const own = epoch
    return () => own === epoch
  }

  async function start(): Promise<void> {
    epoch++
    const isWanted = wantedUntilClosed()
    show({ view: { kind: 'loading' } })
    try {
      const view = await source.first(isWanted)
      if (isWanted()) arriveAt(view)
    } catch (failure) {
      if (!isWanted()) return
      show({ view: { kind: 'error' } })
      onFailure(failure)
    }
  }

  async function make(move: Move, write: (eventId: string) => Promise<Read<View>>) {
    const { busy, unfinished } = state
    if (busy || (unfinished && unfinished !== move)) return
    const isWanted = wantedUntilClosed()
    attempt ??= { eventId: newClientEventId() }
    const own = attempt
    show({ busy: true, failed: false })
    try {
      own.next ??= await write(own.eventId)
      if (!isWanted()) return
      const view = await own.next(isWanted)
      if (isWanted()) arriveAt(view)
    } catch (failure) {
      if (!isWanted()) return
      // That a repetition is refused says nothing about the try before it.
      const mayHaveArrived = unfinished || own.next || !wasRefused(failure)
      if (!mayHaveArrived) attempt = null
      show({ busy: false, failed: true, unfinished: mayHaveArrived ? move : null })
      onFailure(failure)
    }
  }

  return {
    start,
    close: () => void epoch++,
    state: () => state,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },

    /** `open` is what the reader had before them: a tap that comes late answers no other question. */
    async answer(open: Open, answer: TriageAnswer): Promise<void> {
      if (open !== state.view) return
      await make(answer, async (eventId) => {
        const { canBeTakenBack, next } = await source.answer(open, answer, eventId)
        if (canBeTakenBack) {
          given.push({ key: questionKey(open.question), answer })
          takenBack = undefined
        }
        return next
      })
    },

    async previous(): Promise<void> {
      if (!state.canGoBack) return
      await make('previous', async (eventId) => {
        const next = await source.undo(eventId)
        takenBack = given.pop()
        return next
      })
    },
  }
}
