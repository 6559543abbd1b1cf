import type { TFunction } from 'i18next'
import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import type { MessageReaction } from '#core/records/message.ts'
import { reactionEmojiAt, summariseReactions } from '#realtime/messages/reactions.ts'
import { localizeDigits } from '#ui/time/format.ts'

interface ReactionChipsProps {
  reactions: readonly MessageReaction[]
  participants: readonly ConversationParticipant[]
  currentUserId: string | null | undefined
  onReact: (code: number) => void
}

/** The reactions hang from the lower edge of the bubble. */
export function ReactionChips({
  reactions,
  participants,
  currentUserId,
  onReact,
}: ReactionChipsProps) {
  const { t, i18n } = useTranslation('chat')
  const namesFor = (code: number) =>
    reactions
      .filter(({ reaction }) => reaction === code)
      .map(({ userId }) =>
        displayNameFor(participants.find((person) => person.userId === userId) ?? { userId }),
      )
  return (
    <div className="relative mx-2.5 -mt-1.5 mb-0.5 flex flex-wrap gap-1">
      {summariseReactions(reactions, currentUserId ?? null).map(
        ({ reaction, count, hasCurrentUser }) => (
          <button
            key={reaction}
            type="button"
            aria-pressed={hasCurrentUser}
            title={joinNames(namesFor(reaction), t, i18n.language)}
            onClick={(event) => {
              event.stopPropagation()
              onReact(reaction)
            }}
            className={`qu-hit inline-flex min-h-[1.625rem] items-center gap-1 rounded-pill border px-2 text-micro font-semibold leading-none shadow-[0_0_0_2px_var(--qu-page)] ${
              hasCurrentUser
                ? 'border-sage bg-sage-tint text-sage-text'
                : 'border-hairline bg-card text-text-secondary'
            }`}
          >
            <span className="text-small leading-none">{reactionEmojiAt(reaction)}</span>
            {count > 1 && <bdi>{localizeDigits(count, i18n.language)}</bdi>}
          </button>
        ),
      )}
    </div>
  )
}

function joinNames(names: string[], t: TFunction<'chat'>, language: string): string {
  const [a = '', b, ...others] = names
  if (b === undefined) return a
  if (others.length === 0) return t('actions.reactedTwo', { a, b })
  const count = others.length
  return t('actions.reactedMore', { a, b, count, num: localizeDigits(count, language) })
}
