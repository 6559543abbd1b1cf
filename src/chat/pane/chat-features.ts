import type { Conversation } from '#core/records/conversation.ts'
import { lookUp } from '#lib/look-up.ts'

export interface ChatFeatures {
  /** In rooms: whether members may write in the chat. */
  comments: boolean
  /** A short row of reactions, and no picker. */
  quickReactionsOnly: boolean
  /** Ticks beside one's own messages. */
  seenReceipts: boolean
  /** In groups: a sender's face opens their profile. */
  memberProfile: boolean

  // The window goes by its own props, and heeds none of these. They are for a screen around it that
  // draws such controls itself.
  reactions: boolean
  attachments: boolean
  editing: boolean
  header: boolean
  callButtons: boolean
  conferencing: boolean
}

const USUAL: ChatFeatures = {
  comments: true,
  reactions: true,
  quickReactionsOnly: false,
  attachments: true,
  editing: true,
  header: true,
  callButtons: false,
  conferencing: false,
  seenReceipts: true,
  memberProfile: false,
}

const DEFAULTS: Record<Conversation['type'], ChatFeatures> = {
  direct: { ...USUAL, comments: false },
  group: { ...USUAL, conferencing: true, memberProfile: true },
  channel: USUAL,
  room: {
    ...USUAL,
    comments: false,
    quickReactionsOnly: true,
    header: false,
    seenReceipts: false,
  },
}

/** What a chat offers: what its screen asks for, else what is usual for its type. */
export function resolveChatFeatures(
  chatType: Conversation['type'],
  wanted: Partial<ChatFeatures> = {},
  embedded = false,
): ChatFeatures {
  const usual = lookUp(DEFAULTS, chatType) ?? USUAL
  const given = Object.entries(wanted).filter(([, value]) => value !== undefined)
  return { ...usual, header: usual.header && !embedded, ...Object.fromEntries(given) }
}
