/*
 * Turns the active people of one conversation into a line of small faces, moving dots and a
 * sentence. The actors come from useChatActivity, and summarizeActivity makes the sentence from
 * them and the participants. That sentence is null without actors, which leaves the line empty but
 * in its place.
 */
import type { ConversationParticipant } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { type ActiveActor, useChatActivity } from '#realtime/chat/use-chat-activity.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { activityActorName, summarizeActivity } from './activity-text.ts'
import { TypingDots } from './TypingDots.tsx'

/**
 * Caps the faces, not the count in the text: with five people typing, three faces stand beside a
 * sentence that says five.
 */
const MOST_FACES = 3

interface ConversationActivityProps {
  conversationId: string
  participants: readonly ConversationParticipant[]
}

/** Who is doing something in a group, in one low line above the composer. */
export function ConversationActivity({ conversationId, participants }: ConversationActivityProps) {
  const selfId = useAuthStore((state) => state.userId)
  const actors = useChatActivity(conversationId, selfId)
  // Asks for names, since in a group a bare "is typing…" would not tell who.
  const text = summarizeActivity(actors, participants, true)
  return (
    // Always there: a line that came and went would move the messages.
    <div
      aria-live="polite"
      className="flex h-5 flex-none items-center gap-2 px-4 text-caption leading-none text-text-muted"
    >
      {text && (
        <>
          <span className="flex flex-none -space-x-1.5 rtl:space-x-reverse">
            {actors.slice(0, MOST_FACES).map((actor) => (
              <ActorFace key={actor.userId} actor={actor} participants={participants} />
            ))}
          </span>
          <TypingDots />
          <span className="truncate italic leading-tight">{text}</span>
        </>
      )}
    </div>
  )
}

interface ActorFaceProps {
  actor: ActiveActor
  participants: readonly ConversationParticipant[]
}

/**
 * Somebody active may be absent from the participants. The picture's address is then undefined,
 * and the name is whatever displayNameFor makes of the id alone.
 */
function ActorFace({ actor: { userId }, participants }: ActorFaceProps) {
  const name = activityActorName(userId, participants)
  const src = useAssetUrl(participants.find((each) => each.userId === userId)?.avatarUrl)
  return (
    <NameFace
      name={name}
      src={src}
      letters={1}
      size={20}
      title={name}
      className="ring-1 ring-page"
    />
  )
}
