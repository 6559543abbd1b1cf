import { create } from 'zustand'
import { onSignOut } from '#core/session/on-sign-out.ts'

interface SessionQuestion {
  question: { confirm(): void; cancel(): void } | null
  isEnding: boolean
}

/** Whether the running call or session may end for another. */
export const useSessionQuestion = create<SessionQuestion>()(() => ({
  question: null,
  isEnding: false,
}))

onSignOut('stores', () => useSessionQuestion.getState().question?.cancel())
