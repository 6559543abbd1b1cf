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

/** What sending it needs. There is one form for each. */
type DraftRight = 'assign' | 'note'

export interface PlacedDraft extends Draft, DraftPlace {
  right: DraftRight
}

/** What sending it writes, and what it is kept under. */
export const draftSubject = (right: DraftRight, { profileId, nodeKey }: DraftPlace) =>
  `${right} ${profileId}/${nodeKey}`

/** What was typed, by form, child and step. A sheet closes at a slip of the thumb, so it outlasts it. */
export const useDrafts = create<ReadonlyMap<string, PlacedDraft>>(() => new Map())

holdPageWhile(useDrafts, (drafts) => [...drafts.values()].some(({ text }) => text.trim()))
onSignOut('stores', () => useDrafts.setState(new Map(), true))

/** For forms that can be neither sent nor cancelled any more. */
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
