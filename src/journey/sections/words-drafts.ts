import { create } from 'zustand'
import type { ProfileItem } from '#account/child/records.ts'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { type Texts, textsOf } from './item-label.ts'

export interface WordsDraft {
  /** Which form of which section. */
  key: string
  /** What is being reworded, as it was when the form was opened; a new fact has none. */
  item: ProfileItem | undefined
  /** Only what somebody has touched: the other text may be changed by somebody else meanwhile. */
  typed: Partial<Texts>
}

/** The open forms, which outlast their section. */
export const useWordsDrafts = create<{ drafts: readonly WordsDraft[] }>()(() => ({ drafts: [] }))

const change = (changed: (drafts: readonly WordsDraft[]) => WordsDraft[]) =>
  useWordsDrafts.setState(({ drafts }) => ({ drafts: changed(drafts) }))

const hasNews = ({ item, typed }: WordsDraft) =>
  !isSameContent({ ...textsOf(item), ...typed }, textsOf(item))

/** What was typed in a form that is still open; undefined where it says nothing new. */
export const typedIn = (key: string) =>
  useWordsDrafts.getState().drafts.find((one) => one.key === key && hasNews(one))?.typed

export const openDraft = (key: string, item?: ProfileItem) =>
  change((drafts) => [...drafts.filter((one) => one.key !== key), { key, item, typed: {} }])

export const changeDraft = (key: string, part: Partial<Texts>) =>
  change((drafts) =>
    drafts.map((one) => (one.key === key ? { ...one, typed: { ...one.typed, ...part } } : one)),
  )

export const closeDraft = (key: string) => change((all) => all.filter((one) => one.key !== key))

/** Closes the form of what was saved, unless it says something else by now. */
export const closeSavedDraft = (key: string, saved: Partial<Texts>) =>
  change((all) => all.filter((one) => one.key !== key || !isSameContent(one.typed, saved)))

export const closeUntouchedDrafts = () => change((drafts) => drafts.filter(hasNews))

holdPageWhile(useWordsDrafts, ({ drafts }) => drafts.some(hasNews))

onSignOut('words', () => change(() => []))
