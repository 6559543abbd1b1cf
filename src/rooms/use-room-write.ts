import type { Saved, Write } from '#core/writes/create-writes.ts'
import { useWrite } from '#ui/use-write.ts'
import './texts.ts'

/** One write to the rooms service. A look that has found it brings `true` in place of the `Answer`. */
export interface RoomWrite<Known = void, Answer = unknown>
  extends Omit<Write<Answer | true, Known>, 'second'> {
  /** "nothing" unless given. */
  second?: Write<unknown>['second']
}

interface Options<Words> {
  onSaved?(saved: Saved<unknown, Words>): void
  onEarlier?(saved: Saved<unknown, Words>): unknown
  holds?(): Words
  /** Called once the write is saved, if the screen that wrote is still there. */
  onDone?(): void
  /** The screen draws `problem`; without it, a toast tells of a failure. */
  hasPlace?: boolean
}

/** The writes of one record of the rooms service. */
export function useRoomWrite<Words = unknown>(
  subject: string,
  { onSaved, onDone, hasPlace = false, ...options }: Options<Words> = {},
) {
  const { write, ...progress } = useWrite<unknown, Words>(subject, {
    ...options,
    hasNoPlace: !hasPlace,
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
