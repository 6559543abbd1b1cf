import { create } from 'zustand'
import type { ProfileItem } from '#account/child/records.ts'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { Outcome } from '../reads-and-writes.ts'
import { labelIsDerived, wordsFrom } from './item-label.ts'
import type { SaveWords } from './section-items.ts'

interface Texts {
  title: string
  value: string
}

export interface WordsDraft extends Texts {
  /** Which form of which section. */
  key: string
  /** What is being reworded; a new fact has none. */
  item: ProfileItem | undefined
  /** Remembers what it has sent, so it stays with the words. */
  save: SaveWords
  state: Outcome | 'running' | null
}

/** The open forms. They outlast their section, and so does a save that is on its way. */
export const useWordsDrafts = create<{ drafts: readonly WordsDraft[] }>()(() => ({ drafts: [] }))

const change = (changed: (drafts: readonly WordsDraft[]) => WordsDraft[]) =>
  useWordsDrafts.setState(({ drafts }) => ({ drafts: changed(drafts) }))

const draftOf = (key: string) => useWordsDrafts.getState().drafts.find((one) => one.key === key)

const textsOf = (item?: ProfileItem): Texts => ({
  title: item && !labelIsDerived(item) ? item.label : '',
  value: item?.value ?? '',
})

function hasNews({ item, title, value, state }: WordsDraft): boolean {
  const first = textsOf(item)
  return state !== null || title !== first.title || value !== first.value
}

export const openDraft = (key: string, save: SaveWords, item?: ProfileItem) =>
  change((drafts) => [
    ...drafts.filter((one) => one.key !== key),
    { key, item, save, state: null, ...textsOf(item) },
  ])

export const changeDraft = (key: string, part: Partial<Texts & Pick<WordsDraft, 'state'>>) =>
  change((drafts) => drafts.map((one) => (one.key === key ? { ...one, ...part } : one)))

export const closeDraft = (key: string) => change((all) => all.filter((one) => one.key !== key))

export const closeUntouchedDrafts = () => change((drafts) => drafts.filter(hasNews))

/** Null when nothing was sent, or its form has gone with a sign-out. */
export async function saveDraft(key: string): Promise<Outcome | null> {
  const draft = draftOf(key)
  if (!draft?.value.trim() || draft.state === 'running') return null
  changeDraft(key, { state: 'running' })
  const outcome = await draft.save(wordsFrom(draft.title, draft.value))
  if (draftOf(key)?.save !== draft.save) return null
  if (outcome === 'saved') closeDraft(key)
  else changeDraft(key, { state: outcome })
  return outcome
}

holdPageWhile(useWordsDrafts, ({ drafts }) => drafts.some(hasNews))

onSignOut('stores', () => change(() => []))
