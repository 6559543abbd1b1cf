import type { ParseKeys, TOptions } from 'i18next'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import { type ActivityKind, isAssistantActivityKind } from '#realtime/chat/activity.ts'
import type { ActiveActor } from '#realtime/chat/use-chat-activity.ts'
import { localizeDigits } from '#ui/time/format.ts'
import '../texts.ts'

const SLOW_MS = 20_000
const SLOWER_MS = 45_000

const TYPING = { one: 'activity.typingOne', many: 'activity.typingMany' } as const
const VERBS = {
  typing: TYPING,
  voice: { one: 'activity.voiceOne', many: 'activity.voiceMany' },
  media: { one: 'activity.mediaOne', many: 'activity.mediaMany' },
} as const

type AssistantKind = Exclude<ActivityKind, keyof typeof VERBS>

/** A text of the chat in the language of this moment, for code that draws nothing itself. */
function chatText(key: ParseKeys<'chat'>, options: TOptions = {}): string {
  return textsIn(currentLanguage(), 'chat')(key, options)
}

/** The texts for one person and for several. Among people, the assistant is said to type like them. */
function activityLabelKeys(kind: ActivityKind) {
  return kind === 'voice' || kind === 'media' ? VERBS[kind] : TYPING
}

/** What the assistant is at, with a word of patience once that takes long. */
export function assistantActivityLabel(kind: ActivityKind, since: number, now: number): string {
  const label = chatText(`activity.${kind as AssistantKind}`)
  const lasts = now - since
  if (lasts >= SLOWER_MS) return `${label} ${chatText('activity.slower')}`
  return lasts >= SLOW_MS ? `${label} ${chatText('activity.slow')}` : label
}

export function activityActorName(
  userId: string,
  participants: readonly ConversationParticipant[],
): string {
  const name = participants.find((each) => each.userId === userId)?.name
  return displayNameFor({ name, userId })
}

/** What people are doing in a conversation, in one line; null when nobody does anything. */
export function summarizeActivity(
  actors: readonly ActiveActor[],
  participants: readonly ConversationParticipant[],
  withNames: boolean,
): string | null {
  const [first, second] = actors
  if (!first) return null
  const nameOf = ({ userId }: ActiveActor) => activityActorName(userId, participants)

  if (!second) {
    if (isAssistantActivityKind(first.kind)) {
      return assistantActivityLabel(first.kind, first.since, Date.now())
    }
    const verb = chatText(activityLabelKeys(first.kind).one)
    return withNames ? chatText('activity.withName', { name: nameOf(first), verb }) : verb
  }

  const isSameKind = actors.every(({ kind }) => kind === first.kind)
  const verb = chatText((isSameKind ? activityLabelKeys(first.kind) : TYPING).many)
  if (actors.length === 2 && isSameKind) {
    return chatText('activity.pair', { a: nameOf(first), b: nameOf(second), verb })
  }
  return chatText('activity.count', {
    num: localizeDigits(actors.length, currentLanguage()),
    verb,
  })
}
