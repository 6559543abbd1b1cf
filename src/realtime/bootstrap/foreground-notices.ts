import { PRACTITIONER_CHAT } from '#core/navigation/tabs.ts'
import type { Clock } from '#core/page/clock.ts'
import { nameOrNull } from '#lib/direction-overrides.ts'
import { notificationPreview } from '#lib/messages/assistant-markers.ts'
import { isAssistantUserId } from '#lib/messages/bot-ids.ts'
import { isCallBeginning } from '#lib/messages/call-chip.ts'
import { isHiddenFamilyMessageId } from '#lib/messages/family-messages.ts'
import { previewIn } from '#lib/messages/previews.ts'
import type { NotificationMessagePayload } from '../sockets/notifications-socket.ts'

export interface Notice {
  /** A notice takes the place of an earlier one with the same id. */
  id: string
  title: string
  description: string
  /** Where "Open" leads; null for a message that this person has no page for. */
  path: string | null
}

interface NoticeTexts {
  newMessage: string
  newMessageInConversation: string
}

/** What the notices need of the client around them. */
export interface NoticesPage {
  clock: Clock
  selfId(): string | null
  language(): string
  texts(): NoticeTexts
  familyMembersEnabled(): boolean
  isConversationOpen(conversationId: string): boolean
  /** Whether a call of this conversation rings or goes on here. */
  isCallHere(conversationId: string): boolean
  markDelivered(conversationId: string): void
  incrementUnread(conversationId: string): void
  /** Shows the message as the last one of its conversation. */
  showPreview(conversationId: string, text: string): void
  /** Settles once it is known whether the person wants to hear of the conversation. */
  mayNotify(conversationId: string): Promise<boolean>
  hasPageFor(message: NotificationMessagePayload): Promise<boolean>
  show(notice: Notice): void
  log(summary: string, data: { messageId?: string; route: string }): void
}

const MOST_REMEMBERED = 500
/** How many notices stand at once: with each new one the toaster draws all again, hidden ones too. */
const PLACES = 3
/** The time between one round of notices and the next: faster ones could not be read. */
const PAUSE_MS = 500

/** A practitioner's talks with the assistant have a list of their own, and ids that name nobody. */
function isPractitionerThread(message: NotificationMessagePayload): boolean {
  const { conversationId = '', conversationType, senderId } = message
  const isDirect = conversationType === 'direct'
  return isDirect && isAssistantUserId(senderId) && !conversationId.startsWith('c:')
}

function pathOf(message: NotificationMessagePayload): string {
  if (isPractitionerThread(message)) return `${PRACTITIONER_CHAT}?apc=practitioner`
  return `${message.conversationType === 'room' ? '/room' : '/chat'}/${message.conversationId}`
}

/** Counts and shows messages of conversations that are not on the screen. */
export function createForegroundNotices(page: NoticesPage) {
  const handled = new Set<string>()
  /** Counts the sign-outs: whether a chat is muted may be learnt only after the next person has signed in. */
  let epoch = 0
  /** Each conversation's last message that no notice has shown yet; the newest comes last. */
  const waiting = new Map<string, { message: NotificationMessagePayload; path: string | null }>()
  /** Where each conversation's notice stands or stood; the newest comes last. */
  const places = new Map<string, number>()
  let pause: unknown = null

  function isRepeated(messageId: string | undefined): boolean {
    if (!messageId) return false
    if (handled.has(messageId)) return true
    handled.add(messageId)
    if (handled.size > MOST_REMEMBERED) handled.clear()
    return false
  }

  /** The conversation's own place, else a free one, else that of the oldest notice. */
  function takePlace(conversationId: string): number {
    const [oldest = ''] = places.keys()
    const leaving = places.has(conversationId) || places.size < PLACES ? conversationId : oldest
    const place = places.get(leaving) ?? places.size
    places.delete(leaving)
    places.set(conversationId, place)
    return place
  }

  /** Its notice would lie over what it tells of. */
  function isSeen(conversationId: string, { messageText }: NotificationMessagePayload): boolean {
    if (page.isConversationOpen(conversationId)) return true
    return isCallBeginning(messageText) && page.isCallHere(conversationId)
  }

  function showWaiting(): void {
    const due = [...waiting].filter(([id, { message }]) => !isSeen(id, message)).slice(-PLACES)
    waiting.clear()
    pause = due.length > 0 ? page.clock.setTimeout(showWaiting, PAUSE_MS) : null
    for (const [conversationId, { message, path }] of due) {
      const { newMessage, newMessageInConversation } = page.texts()
      const { senderId, senderName, messageText = '' } = message
      const text = previewIn(page.language(), messageText)
      page.show({
        id: `message-notice-${takePlace(conversationId)}`,
        title: nameOrNull(senderName) || senderId || newMessage,
        description: notificationPreview(text, senderId, newMessageInConversation),
        path,
      })
    }
  }

  async function notify(
    conversationId: string,
    message: NotificationMessagePayload,
  ): Promise<void> {
    const started = epoch
    const [mayNotify, hasPage] = await Promise.all([
      page.mayNotify(conversationId),
      page.hasPageFor(message),
    ])
    if (!mayNotify || started !== epoch) return
    waiting.delete(conversationId)
    waiting.set(conversationId, { message, path: hasPage ? pathOf(message) : null })
    if (pause === null) showWaiting()
  }

  return {
    hear(message: NotificationMessagePayload): void {
      const { messageId, conversationId, conversationType, senderId, messageText } = message
      if (isRepeated(messageId)) return
      if (senderId && senderId === page.selfId()) return
      if (!conversationId) return
      page.markDelivered(conversationId)
      if (page.isConversationOpen(conversationId)) return
      page.incrementUnread(conversationId)
      if (isHiddenFamilyMessageId(messageId, page.familyMembersEnabled())) return
      if (messageText) page.showPreview(conversationId, messageText)
      const summary = `Unread +1 for ${conversationId} (${conversationType || 'unknown type'})`
      page.log(summary, { messageId, route: pathOf(message) })
      void notify(conversationId, message)
    },
    forget(): void {
      epoch++
      handled.clear()
      waiting.clear()
      places.clear()
    },
  }
}
