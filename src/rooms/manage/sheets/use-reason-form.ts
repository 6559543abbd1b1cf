import { type Dispatch, useState } from 'react'
import { isolated } from '#lib/direction-overrides.ts'
import type { RoomWrite } from '../../use-room-write.ts'
import type { Deed } from '../deeds.ts'
import { useStaffWrite } from '../use-staff-write.ts'

export type ReasonWords<Extra = unknown> = Extra & { reasonId: string | null }

interface Sent<Extra> {
  action: Deed['action']
  words: ReasonWords<Extra>
}

interface Options<Extra> {
  /** The name of whoever it is done to. */
  about: string
  onDone(): void
  onSaved?(): void
  /** Where the words are kept, if not with the sheet. */
  kept?: [ReasonWords<Extra> | null, Dispatch<ReasonWords<Extra>>]
}

/** What is sent for a reason. */
export type ReasonWrite<Known = void> = Pick<
  RoomWrite<Known>,
  'second' | 'known' | 'send' | 'find' | 'unsure'
>

/**
 * What the staff do for a reason. The form begins empty, or with what was sent before and is not known to
 * have arrived.
 */
export function useReasonForm<Extra extends object>(
  roomId: string,
  record: string,
  action: Deed['action'],
  empty: Extra,
  { kept, about, ...options }: Options<Extra>,
) {
  const { write, ...progress } = useStaffWrite<Sent<Extra>>(roomId, record, {
    hasPlace: true,
    about: isolated(about),
    ...options,
    holds: (): Sent<Extra> | undefined => (typed ? { action, words: typed } : undefined),
  })
  const own = useState<ReasonWords<Extra> | null>(null)
  const [typed, setTyped] = kept ?? own
  // Another sheet may have written the same record.
  const sent = progress.carries?.action === action ? progress.carries.words : undefined
  const words: ReasonWords<Extra> = (progress.isStill ? sent : typed) ??
    typed ??
    sent ?? { ...empty, reasonId: null }

  return {
    ...progress,
    problem: sent ? progress.problem : null,
    words,
    change(part: Partial<ReasonWords<Extra>>): void {
      if (progress.hasFailed) progress.discard()
      setTyped({ ...words, ...part })
    },
    submit: <Known>(one: ReasonWrite<Known>, done: string) =>
      void write<Known>({ ...one, carries: { action, words }, done }),
  }
}

export type ReasonForm = Pick<
  ReturnType<typeof useReasonForm<object>>,
  'words' | 'isBusy' | 'isStill' | 'isUnsure' | 'problem' | 'submit'
> & { change(part: { reasonId: string }): void }
