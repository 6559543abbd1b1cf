import type { TFunction } from 'i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import type { Conversation, ConversationParticipant } from '#core/records/conversation.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { cleanBotPreview } from '#lib/messages/assistant-markers.ts'
import { hasBotParticipant } from '#lib/messages/bot-ids.ts'
import { previewIn } from '#lib/messages/previews.ts'
import { dayBucket, formatDayMonth, formatTime, formatWeekday } from '#ui/time/format.ts'

/** When something was last said: the time today, then the day, then the date. */
export function relativeDayLabel(
  time: string | null | undefined,
  language: string,
  yesterday: string,
): string {
  const instant = Date.parse(time ?? '')
  // A conversation in which nobody has written yet is dated to the beginning of time.
  if (!instant) return ''
  switch (dayBucket(instant)) {
    case 'today':
      return formatTime(instant, language)
    case 'yesterday':
      return yesterday
    case 'weekday':
      return formatWeekday(instant, language)
    case 'date':
      return formatDayMonth(instant, language)
  }
}

/** The last message, in one line. It may be a name or a link, and must not turn the direction of the row. */
export function previewText(conversation: Conversation, language: string): string {
  const text = cleanBotPreview(conversation, conversation.metadata?.lastMessageText ?? '')
  return withoutDirectionOverrides(previewIn(language, text))
}

/** How the service begins the title of a care group, before the child's name. */
const CARE_PREFIXES = ['مراقبت از ', 'Care for ', 'Care of ']

export function careGroupRowTitle(
  { title, careGroup }: Conversation,
  t: TFunction<'chat'>,
  language: string,
): string {
  const given = title?.trim() ?? ''
  const prefix = CARE_PREFIXES.find((each) => given.startsWith(each)) ?? ''
  const child = given.slice(prefix.length).trim()
  if (!child) return t('window.careGroupTitle')
  const date = careGroup?.startsAt ? formatDayMonth(careGroup.startsAt, language) : ''
  return date ? t('list.careRow', { child, date }) : t('list.careRowNoDate', { child })
}

/** The other person of a direct conversation. */
export function peerOf(
  { type, participants }: Conversation,
  selfId: string | null,
): ConversationParticipant | undefined {
  return type === 'direct' ? participants.find(({ userId }) => userId !== selfId) : undefined
}

export interface RowTexts {
  t: TFunction<'chat'>
  language: string
  /** What the assistant is called. */
  brand: string
}

export function rowTitle(
  conversation: Conversation,
  selfId: string | null,
  { t, language, brand }: RowTexts,
): string {
  if (conversation.kind === 'care_group') return careGroupRowTitle(conversation, t, language)
  if (hasBotParticipant(conversation)) return brand
  if (conversation.type !== 'direct') return conversation.title || t('list.untitled')
  const peer = peerOf(conversation, selfId)
  return peer ? displayNameFor(peer) : conversation.title || t('list.directChat')
}

/** Whether this is the chat with the assistant, which stands first. */
export function isPinned(conversation: Conversation): boolean {
  return conversation.kind !== 'care_group' && hasBotParticipant(conversation)
}

/** The colours of a row without a picture; always the same for the same title. */
export function avatarToneFor(text: string): 'sage' | 'honey' {
  let hash = 0
  for (let index = 0; index < text.length; index++) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
  }
  return hash % 2 === 0 ? 'sage' : 'honey'
}
