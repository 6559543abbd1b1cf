import { create } from 'zustand'
import type { ProfileItem } from '#account/child/records.ts'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { titleOf, type Words, wordsFrom } from './item-label.ts'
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
}

/** The open forms, which outlast their section. */
export const useWordsDrafts = create<{ drafts: readonly WordsDraft[] }>()(() => ({ drafts: [] }))

const change = (changed: (drafts: readonly WordsDraft[]) => WordsDraft[]) =>
  useWordsDrafts.setState(({ drafts }) => ({ drafts: changed(drafts) }))

const textsOf = (item?: ProfileItem): Texts => ({
  title: item ? titleOf(item) : '',
  value: item?.value ?? '',
})

function hasNews({ item, title, value }: WordsDraft): boolean {
  const first = textsOf(item)
  return title !== first.title || value !== first.value
}

export const openDraft = (key: string, save: SaveWords, item?: ProfileItem) =>
  change((drafts) => [
    ...drafts.filter((one) => one.key !== key),
    { key, item, save, ...textsOf(item) },
  ])

export const changeDraft = (key: string, part: Partial<Texts>) =>
  change((drafts) => drafts.map((one) => (one.key === key ? { ...one, ...part } : one)))

export const closeDraft = (key: string) => change((all) => all.filter((one) => one.key !== key))

/** Closes the form of words that were saved, unless it says something else by now. */
export function closeSavedDraft(key: string, { label, value }: Words): void {
  change((drafts) =>
    drafts.filter((one) => {
      const words = wordsFrom(one.title, one.value)
      return one.key !== key || words.label !== label || words.value !== value
    }),
  )
}

export const closeUntouchedDrafts = () => change((drafts) => drafts.filter(hasNews))

holdPageWhile(useWordsDrafts, ({ drafts }) => drafts.some(hasNews))

onSignOut('stores', () => change(() => []))
