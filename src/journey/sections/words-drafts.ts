import { create } from 'zustand'
import type { ProfileItem } from '#account/child/records.ts'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { type Texts, titleOf } from './item-label.ts'

export interface WordsDraft extends Texts {
  /** Which form of which section. */
  key: string
  /** What is being reworded; a new fact has none. */
  item: ProfileItem | undefined
}

/** The open forms, which outlast their section. */
export const useWordsDrafts = create<{ drafts: readonly WordsDraft[] }>()(() => ({ drafts: [] }))

const change = (changed: (drafts: readonly WordsDraft[]) => WordsDraft[]) =>
  useWordsDrafts.setState(({ drafts }) => ({ drafts: changed(drafts) }))

const textsOf = (item?: ProfileItem): Texts => ({
  title: item ? titleOf(item) : '',
  value: item?.value ?? '',
})

/** What was typed; also a text that is as it was, if others were `sent` and may still take its place. */
export function touchedIn({ item, title, value }: WordsDraft, sent: Partial<Texts> = {}) {
  const first = textsOf(item)
  const touched: Partial<Texts> = {}
  if (title !== first.title || 'title' in sent) touched.title = title
  if (value !== first.value || 'value' in sent) touched.value = value
  return touched
}

const hasNews = (draft: WordsDraft) => Object.keys(touchedIn(draft)).length > 0

export const openDraft = (key: string, item?: ProfileItem) =>
  change((drafts) => [...drafts.filter((one) => one.key !== key), { key, item, ...textsOf(item) }])

export const changeDraft = (key: string, part: Partial<Texts>) =>
  change((drafts) => drafts.map((one) => (one.key === key ? { ...one, ...part } : one)))

export const closeDraft = (key: string) => change((all) => all.filter((one) => one.key !== key))

/** Closes the form of what was saved, unless it says something else by now. */
export const closeSavedDraft = (key: string, saved: Partial<Texts>) =>
  change((all) =>
    all.filter((one) => one.key !== key || !isSameContent(touchedIn(one, saved), saved)),
  )

export const closeUntouchedDrafts = () => change((drafts) => drafts.filter(hasNews))

holdPageWhile(useWordsDrafts, ({ drafts }) => drafts.some(hasNews))

onSignOut('stores', () => change(() => []))
