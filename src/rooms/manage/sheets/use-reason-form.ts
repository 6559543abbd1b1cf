import { type Dispatch, useState } from 'react'
import { type Deed, seenInHistory } from '../deeds.ts'
import { useStaffWrite } from '../use-staff-write.ts'

export type ReasonWords<Extra = unknown> = Extra & { reasonId: string | null }

interface Sent<Extra> {
  action: Deed['action']
  words: ReasonWords<Extra>
}

interface Options<Extra> {
  onDone(): void
  /** `before`: when the same was last done before, as far as the history was read. */
  onSaved?(reasonId: string, before: number): void
  /** What the history can't tell: that it was done about just this record. */
  isSo?(): Promise<boolean>
  unsure?: string
  /** Where the words are kept, if not with the sheet. */
  kept?: [ReasonWords<Extra> | null, Dispatch<ReasonWords<Extra>>]
  /** What a second one would do. */
  second?: 'nothing' | 'harm'
}

/**
 * What the staff do for a reason. The form begins empty, or with what was sent before and is not known to
 * have arrived.
 */
export function useReasonForm<Extra extends object>(
  roomId: string,
  record: string,
  deed: Deed,
  empty: Extra,
  { kept, second, onSaved, isSo, ...options }: Options<Extra>,
) {
  const { write, ...progress } = useStaffWrite(roomId, record, { ...options, hasPlace: true })
  const own = useState<ReasonWords<Extra> | null>(null)
  const [typed, setTyped] = kept ?? own
  // Another sheet may have written the same record.
  const last = progress.carries as Sent<Extra> | undefined
  const sent = last?.action === deed.action ? last.words : undefined
  const words = (progress.isStill ? sent : typed) ?? typed ?? sent ?? { ...empty, reasonId: null }
  const { reasonId } = words

  return {
    ...progress,
    problem: sent ? progress.problem : null,
    words,
    change(part: Partial<ReasonWords<Extra>>): void {
      progress.discard()
      setTyped({ ...words, ...part })
    },
    submit(done: string, send: (reasonId: string) => Promise<unknown>): void {
      if (!reasonId) return
      const carries: Sent<Extra> = { action: deed.action, words }
      const { known, find } = seenInHistory(roomId, { ...deed, reasonId }, second)
      let lastTime = Number.POSITIVE_INFINITY
      void write<number>({
        carries,
        second,
        done,
        async known() {
          lastTime = await known()
          return lastTime
        },
        send: () => send(reasonId),
        find: async (before) => (await find(before)) && (!isSo || (await isSo())),
        onAccepted: () => onSaved?.(reasonId, lastTime),
      })
    },
  }
}

export type ReasonForm = Pick<
  ReturnType<typeof useReasonForm<object>>,
  'words' | 'isRunning' | 'isStill' | 'isUnsure' | 'problem' | 'submit'
> & { change(part: { reasonId: string }): void }
