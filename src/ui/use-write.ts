import i18next from 'i18next'
import { useEffect, useMemo, useRef } from 'react'
import { useNavigate } from 'react-router'
import { useStore } from 'zustand'
import { addTexts } from '#core/language/language.ts'
import type { Saved, Viewer, Write } from '#core/writes/create-writes.ts'
import { writes } from '#core/writes/writes.ts'
import en from '#i18n/common/write.en.ts'
import fa from '#i18n/common/write.fa.ts'
import { toast } from './toast.ts'
import { useIsShown } from './use-is-shown.ts'
import { useLatest } from './use-latest.ts'

addTexts('common', { en, fa })

/** What is said of a write that did not end well. */
interface Failed {
  failed: string | ((failure: unknown) => string)
  /** Says that the write may have been made all the same, where the common words will not do. */
  unsure?: string
  /** Names what was written, on a screen that does not show it. */
  about?: string
}

/** What is said of a write for which `Failed` is not enough. */
interface Says<Words> {
  /**
   * `isUnsure`: the write may have been made all the same, so never say that nothing has changed. `away`: the
   * words that were sent, when this is read on a screen that does not show them.
   */
  says(failure: unknown, isUnsure: boolean, away: Words | null): string
}

interface Ending<Result, Words> {
  /** Says that it is saved, empties the form of what the write `carries`, and moves on if that `isWanted`. */
  onSaved?(saved: Saved<Result, Words>): void
  /** For a screen that has no place to draw `problem`. */
  hasNoPlace?: boolean
  /** Where the form is found again, if not at the page's address. */
  path?: string
  /** Nothing was typed that whoever comes back would want to find again. */
  hasNoWords?: boolean
}

type Telling<Result, Words> = Ending<Result, Words> & (Failed | Says<Words>)

function textOf<Words>(
  telling: Failed | Says<Words>,
  failure: unknown,
  isUnsure: boolean,
  away: Words | null,
): string {
  if ('says' in telling) return telling.says(failure, isUnsure, away)
  const { failed, unsure = i18next.t('write.unsure'), about } = telling
  const text = isUnsure ? unsure : typeof failed === 'string' ? failed : failed(failure)
  return about && away !== null ? `${about}: ${text}` : text
}

/**
 * The writes of one record of the service, whichever screen has begun them. Call it in what is drawn
 * only while the form or the button is there: a sheet that is closed shows nothing.
 */
export function useWrite<Result = unknown, Words = unknown>(
  subject: string,
  telling: Telling<Result, Words>,
) {
  const latest = useLatest(telling)
  const navigate = useNavigate()
  const writtenAt = useRef(location.pathname + location.search)
  const isHere = useIsShown()
  const progress = useStore(writes.store, (state) => state.writes.get(subject))

  // biome-ignore lint/correctness/useExhaustiveDependencies: an older `navigate` leads back as well.
  const viewer = useMemo<Viewer>(
    () => ({
      onSaved: (ended) => latest.current.onSaved?.(ended as Saved<Result, Words>),
      onFailed(failure, isUnsure, isShown) {
        const { hasNoPlace, path = writtenAt.current } = latest.current
        if (isShown && !hasNoPlace) return
        const back = { label: i18next.t('actions.open'), onClick: () => void navigate(path) }
        const sent = writes.store.getState().writes.get(subject)?.carries as Words
        const away = isShown ? null : sent
        const text = textOf(latest.current, failure, isUnsure, away)
        toast.error(text, isShown ? undefined : { action: back })
      },
      forgetsFailure(isShown) {
        const { hasNoPlace = false, hasNoWords = false } = latest.current
        return hasNoPlace || (hasNoWords && !isShown)
      },
    }),
    [subject],
  )
  useEffect(() => writes.watch(subject, viewer), [subject, viewer])

  return {
    /** Sends a write, unless another one of the subject is under way. */
    write<Known>(one: Write<Result, Known, Words>): Promise<void> {
      // What follows from an earlier write may begin after the person has gone elsewhere.
      if (isHere.current) writtenAt.current = location.pathname + location.search
      return writes.write(subject, one, viewer)
    },
    isRunning: progress?.phase === 'running',
    /** Nothing can be sent now: the form stands still, and shows what it `carries`. */
    isStill: progress?.isStill ?? false,
    /** What was sent and is not known to be saved. */
    carries: progress?.carries as Words | undefined,
    /** Discarded after no answer: it may still arrive, but nobody wants to send it again. */
    isGivenUp: progress?.isGivenUp ?? false,
    /** The write was refused, or can no longer arrive. */
    hasFailed: progress?.phase === 'failed',
    /** What `problem` says, for a screen that also offers a way out of it. */
    failure: progress?.phase === 'running' ? null : (progress?.failure ?? null),
    isUnsure: progress?.isUnsure ?? false,
    problem:
      progress?.phase === 'running' || !progress || progress.isGivenUp
        ? null
        : textOf(telling, progress.failure, progress.isUnsure, null),
    /** For Back and Cancel. */
    discard: () => writes.discard(subject),
  }
}
