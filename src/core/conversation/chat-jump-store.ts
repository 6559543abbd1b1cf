import { create } from 'zustand'
import { historyIndex } from '../navigation/back-stack.ts'
import { deviceStorage, readStoredTexts } from '../page/storage.ts'
import { onSignOut } from '../session/on-sign-out.ts'

const CLOSED_CARDS_KEY = 'quorel.chat.closedPageCards'
const MOST_CLOSED_CARDS = 200

interface ChatJumpStore {
  /** The message that led to a page of the app, and how many pages lay behind it then. */
  origin: { messageId: string; idx: number } | null
  /** The message to bring back into view; every return has a nonce of its own. */
  jump: { messageId: string; nonce: number } | null
  /** Messages whose offer to open a page was declined. */
  closedCards: readonly string[]
  leaveFrom(messageId: string): void
  /** How far back in the history the chat lies, as a negative number; nothing if it is not there. */
  takeReturn(): number | undefined
  settle(): void
  closeCard(messageId: string): void
}

const NOWHERE = { origin: null, jump: null }
let lastNonce = 0

/** The way from the assistant's chat to a page that it offered, and back to the same message. */
export const chatJumpStore = create<ChatJumpStore>()((set, get) => ({
  ...NOWHERE,
  closedCards: readStoredTexts(deviceStorage, CLOSED_CARDS_KEY),

  leaveFrom: (messageId) => set({ origin: { messageId, idx: historyIndex() }, jump: null }),
  takeReturn: () => {
    const { origin } = get()
    if (!origin) return undefined
    lastNonce++
    set({ origin: null, jump: { messageId: origin.messageId, nonce: lastNonce } })
    const steps = origin.idx - historyIndex()
    return steps < 0 ? steps : undefined
  },
  settle: () => set(NOWHERE),
  closeCard: (messageId) => {
    const { closedCards } = get()
    if (closedCards.includes(messageId)) return
    const next = [...closedCards, messageId].slice(-MOST_CLOSED_CARDS)
    deviceStorage.write(CLOSED_CARDS_KEY, JSON.stringify(next))
    set({ closedCards: next })
  },
}))

onSignOut('stores', () => chatJumpStore.setState(NOWHERE))
