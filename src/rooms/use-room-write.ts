import type { Saved, Write } from '#core/writes/create-writes.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useWrite } from '#ui/use-write.ts'
import './texts.ts'

/** One write to the rooms service. A look that has found it brings `true` in place of the `Answer`. */
export interface RoomWrite<Known = void, Answer = unknown>
  extends Omit<Write<Answer | true, Known>, 'second'> {
  /** "nothing" unless given. */
  second?: Write<unknown>['second']
}

interface Options<Words> {
  /** Names whom or what it is about, for whoever has left the screen. */
  about?: string
  onSaved?(saved: Saved<unknown, Words>): void
  onEarlier?(saved: Saved<unknown, Words>): unknown
  /** What the form holds that somebody has filled in. It is asked only while it is there. */
  holds?(): Words | undefined
  /** Called once the write is saved, if the screen that wrote is still there. */
  onDone?(): void
  /** The screen draws `problem`; without it, a toast tells of a failure. */
  hasPlace?: boolean
}

/** The writes of one record of the rooms service. */
export function useRoomWrite<Words = unknown>(
  subject: string,
  { onSaved, onDone, holds, hasPlace = false, ...options }: Options<Words> = {},
) {
  const isHere = useIsShown()
  const { write, ...progress } = useWrite<unknown, Words>(subject, {
    ...options,
    hasNoPlace: !hasPlace,
    holds: () => (isHere.current ? holds?.() : undefined),
    onSaved(saved) {
      onSaved?.(saved)
      if (saved.isWanted) onDone?.()
    },
  })
  return {
    ...progress,
    write: <Known = void, Answer = unknown>(one: RoomWrite<Known, Answer>): Promise<void> =>
      write<Known>({
        second: 'nothing',
        // Only a look tells a plain refusal from that of a browser's own repetition.
        mayBeEcho: () => true,
        ...(one as RoomWrite<Known> & { carries: Words }),
      }),
  }
}
