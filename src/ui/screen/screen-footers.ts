import { createContext } from 'react'

interface ScreenFooters {
  /** Where the footer on top is drawn. */
  slot: HTMLElement | null
  setSlot(slot: HTMLElement | null): void
  topId: string | undefined
  /** Puts a footer on top; the result takes it away. */
  add(id: string): () => void
}

export const ScreenFootersContext = createContext<ScreenFooters | null>(null)
