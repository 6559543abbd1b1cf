import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

/** Unsent notes by task. They outlast their card: its step link leads to another screen. */
export const useTaskNotes = create<ReadonlyMap<string, string>>()(() => new Map())

export function setTaskNote(taskId: string, note: string): void {
  useTaskNotes.setState((notes) => new Map(notes).set(taskId, note), true)
}

holdPageWhile(useTaskNotes, (notes) => [...notes.values()].some((note) => note.trim()))

onSignOut('stores', () => useTaskNotes.setState(new Map(), true))
