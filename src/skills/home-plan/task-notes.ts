import { create } from 'zustand'
import { holdPage } from '#core/page/hold-page.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

/** Unsent notes by task. They outlast their card: its step link leads to another screen. */
export const useTaskNotes = create<ReadonlyMap<string, string>>()(() => new Map())

export function setTaskNote(taskId: string, note: string): void {
  useTaskNotes.setState((notes) => new Map(notes).set(taskId, note), true)
}

let release: (() => void) | null = null

useTaskNotes.subscribe((notes) => {
  release?.()
  release = [...notes.values()].some((note) => note.trim()) ? holdPage() : null
})

onSignOut('stores', () => useTaskNotes.setState(new Map(), true))
