import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

export interface Draft {
  text: string
  isSending: boolean
}

export interface DraftPlace {
  profileId: string
  branch: string
  nodeKey: string
}

/** `right` is what sending it needs. */
interface PlacedDraft extends Draft, DraftPlace {
  right: 'assign' | 'note'
}

type IsMeant = (draft: PlacedDraft) => boolean

interface Kind {
  discard(isMeant: IsMeant): void
  textsOf(isMeant: IsMeant): string[]
}

const kinds: Kind[] = []

/** For forms that can be neither sent nor cancelled any more. */
export const discardDrafts: Kind['discard'] = (isMeant) => {
  for (const kind of kinds) kind.discard(isMeant)
}

export const draftTexts: Kind['textsOf'] = (isMeant) =>
  kinds.flatMap((kind) => kind.textsOf(isMeant))

/**
 * The forms of one kind, by child and step. A sheet closes at a slip of the thumb, so they outlast
 * it, and so does the knowledge that one is on its way or may have arrived.
 */
export function createDrafts<Form extends Draft>(right: PlacedDraft['right']) {
  const useDrafts = create<ReadonlyMap<string, Form & PlacedDraft>>(() => new Map())
  holdPageWhile(useDrafts, (drafts) =>
    [...drafts.values()].some(({ text, isSending }) => isSending || text.trim()),
  )
  onSignOut('stores', () => useDrafts.setState(new Map(), true))
  const discard: Kind['discard'] = (isMeant) =>
    useDrafts.setState((drafts) => new Map([...drafts].filter(([, one]) => !isMeant(one))), true)
  kinds.push({
    discard,
    textsOf: (isMeant) =>
      [...useDrafts.getState().values()].filter(isMeant).flatMap(({ text }) => text.trim() || []),
  })

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each kind, at load.
  return function useDraft(place: DraftPlace, empty: Form) {
    const key = `${place.profileId}/${place.nodeKey}`
    return {
      draft: useDrafts((drafts) => drafts.get(key)) ?? empty,
      change: (part: Partial<Form>) =>
        useDrafts.setState((drafts) => {
          const draft = { ...(drafts.get(key) ?? empty), ...part, ...place, right }
          return new Map(drafts).set(key, draft)
        }, true),
      discard: () =>
        discard((one) => one.profileId === place.profileId && one.nodeKey === place.nodeKey),
    }
  }
}
