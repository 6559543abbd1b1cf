import i18next from 'i18next'
import { useEffect, useMemo, useRef } from 'react'
import { useNavigate } from 'react-router'
import { useStore } from 'zustand'
import { addTexts } from '#core/language/language.ts'
import { isInSight } from '#core/lock/in-sight.ts'
import type { Said, Saved, Trouble, Viewer, Write } from '#core/writes/create-writes.ts'
import { writes } from '#core/writes/writes.ts'
import en from '#i18n/common/write.en.ts'
import fa from '#i18n/common/write.fa.ts'
import { isReadingElsewhere } from './screen/bring-into-view.ts'
import { toast } from './toast.ts'
import { useIsShown } from './use-is-shown.ts'
import { useLatest } from './use-latest.ts'

addTexts('common', { en, fa })

interface Telling<Result, Words> {
  /** What is said of a refusal. A write that has words of its own brings them along. */
  failed?: Said
  /** Says that nobody can tell, where the common words will not do. */
  unsure?: Said
  /** Names what was written, on a screen that does not show it. */
  about?: string | ((words: Words) => string)
  /** Says that it is saved, empties the form of what the write `carries`, and moves on if that `isWanted`. */
  onSaved?(saved: Saved<Result, Words>): void
  /**
   * An earlier press has arrived, and what the form holds now was not sent: take out what it `carries`. True if
   * the screen says so in its own words.
   */
  onEarlier?(saved: Saved<Result, Words>): unknown
  /** What the form holds now, where somebody may go on typing after no answer. */
  holds?(): Words | undefined
  /** For a screen that has no place to draw `problem`. */
  hasNoPlace?: boolean
  /** Where the form is found again, if not at the page's address. */
  path?: string
  /** Nothing was typed that whoever comes back would want to find again. */
  hasNoWords?: boolean
}

function textOf(
  { why, failure, one }: Trouble,
  { failed, unsure }: Pick<Telling<never, never>, 'failed' | 'unsure'>,
) {
  const own =
    why === 'refused' ? (one.failed ?? failed) : why === 'unsure' && (one.unsure ?? unsure)
  const said = typeof own === 'function' ? own(failure) : own
  return said || i18next.t(`write.${why}`)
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
      onSaved(ended) {
        toast.dismiss(subject)
        if (ended.done) toast.success(ended.done)
        latest.current.onSaved?.(ended as Saved<Result, Words>)
      },
      onEarlier: (ended) => latest.current.onEarlier?.(ended as Saved<Result, Words>),
      holds: () => latest.current.holds?.(),
      onTrouble(trouble, isShown) {
        const { hasNoPlace, path = writtenAt.current, about } = latest.current
        const isSeen = isShown && !isReadingElsewhere()
        if (isSeen && !hasNoPlace && trouble.why !== 'both') return
        const mayGo = isSeen && isInSight() && trouble.why === 'refused'
        const text = textOf(trouble, latest.current)
        const name = typeof about === 'function' ? about(trouble.one.carries as Words) : about
        const back = { label: i18next.t('actions.open'), onClick: () => void navigate(path) }
        toast[trouble.why === 'refused' ? 'error' : 'warning'](
          isSeen || !name ? text : `${name}: ${text}`,
          {
            id: subject,
            // Nobody may miss what is not as they left it, nor what was said under the lock.
            duration: mayGo ? undefined : Number.POSITIVE_INFINITY,
            action: isShown ? undefined : back,
          },
        )
      },
      forgetsFailure(isShown) {
        const { hasNoPlace = false, hasNoWords = false } = latest.current
        return hasNoPlace || (hasNoWords && !isShown)
      },
    }),
    [subject],
  )
  useEffect(() => {
    const isSaidHere = !latest.current.hasNoPlace && writes.store.getState().writes.has(subject)
    if (isSaidHere) toast.dismiss(subject)
    return writes.watch(subject, viewer)
  }, [subject, viewer, latest])

  const { phase, trouble = null } = progress ?? {}
  return {
    /** Sends a write, unless another one of the subject is under way. */
    write<Known>(one: Write<Result, Known, Words>): Promise<void> {
      // What follows from an earlier write may begin after the person has gone elsewhere.
      if (isHere.current) writtenAt.current = location.pathname + location.search
      toast.dismiss(subject)
      return writes.write(subject, one, viewer)
    },
    /** For the button alone: the write is on its way, or what shows it is being read again. */
    isBusy: phase === 'running' || phase === 'reading',
    /** Nothing can be sent now: the form stands still, and shows what it `carries`. */
    isStill: progress?.isStill ?? false,
    /** What was sent, until that is saved and read again. */
    carries: progress?.carries as Words | undefined,
    /** The form has its words back. */
    hasFailed: phase === 'failed',
    /** For a screen that offers a way out of what `problem` says. */
    why: trouble?.why,
    failure: trouble?.failure ?? null,
    /** `problem` is no refusal. */
    isUnsure: trouble !== null && trouble.why !== 'refused',
    problem: trouble && textOf(trouble, telling),
    /** For Back and Cancel. */
    discard: () => writes.discard(subject),
  }
}
