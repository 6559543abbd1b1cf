import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

export interface Draft {
  text: string
}

export interface DraftPlace {
  profileId: string
  branch: string
  nodeKey: string
}

/** The right that sending a draft needs. There is one form for each. */
type DraftRight = 'assign' | 'note'

export interface PlacedDraft extends Draft, DraftPlace {
  right: DraftRight
}

/** The subject under which a draft is kept, and also written once it is sent. */
export const draftSubject = (right: DraftRight, { profileId, nodeKey }: DraftPlace) =>
  `${right} ${profileId}/${nodeKey}`

/** The drafts, by form, child and step. They outlast their sheet, which closes at a slip of the thumb. */
export const useDrafts = create<ReadonlyMap<string, PlacedDraft>>(() => new Map())

holdPageWhile(useDrafts, (drafts) => [...drafts.values()].some(({ text }) => text.trim()))
onSignOut('stores', () => useDrafts.setState(new Map(), true))

/** Discards drafts whose forms can be neither sent nor cancelled any more. */
export function discardDrafts(isMeant: (draft: PlacedDraft) => boolean): void {
  useDrafts.setState((drafts) => new Map([...drafts].filter(([, one]) => !isMeant(one))), true)
}

export function useDraft<Form extends Draft>(right: DraftRight, place: DraftPlace, empty: Form) {
  const subject = draftSubject(right, place)
  const keptIn = (drafts: ReadonlyMap<string, Draft>) => drafts.get(subject) as Form | undefined
  return {
    subject,
    draft: useDrafts(keptIn) ?? empty,
    change: (part: Partial<Form>) =>
      useDrafts.setState((drafts) => {
        const draft = { ...(keptIn(drafts) ?? empty), ...part, ...place, right }
        return new Map(drafts).set(subject, draft)
      }, true),
    discard: () =>
      useDrafts.setState((drafts) => new Map([...drafts].filter(([one]) => one !== subject)), true),
  }
}
