import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { hasBotParticipant } from '#lib/messages/bot-ids.ts'
import { useAllConversations } from '#realtime/conversations/conversation-list.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'

interface ForwardPickerProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  sourceConversationId: string
  /** To whom messages are on their way: until they are there, nobody else can be picked. */
  receiverId: string | null
  onPick: (conversation: Conversation) => void
}

/** Offers the people with whom somebody talks alone. */
export function ForwardPicker({ open, onOpenChange, ...people }: ForwardPickerProps) {
  const { t } = useTranslation('chat')
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" className={bottomSheetClass} aria-describedby={undefined}>
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{t('forward.title')}</SheetTitle>
        <div className={`max-h-[calc(var(--qu-viewport-h)/2)] low:max-h-none ${sheetBodyClass}`}>
          <People {...people} />
        </div>
      </SheetContent>
    </Sheet>
  )
}

function People({
  sourceConversationId,
  receiverId,
  onPick,
}: Omit<ForwardPickerProps, 'open' | 'onOpenChange'>) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const { conversations, isWhole, hasFailed, retry } = useAllConversations()
  const isSource = (each: Conversation) => each.conversationId === sourceConversationId
  const people = conversations
    .filter((each) => each.type === 'direct' && !hasBotParticipant(each))
    .sort((a, b) => Number(isSource(b)) - Number(isSource(a)))
  return (
    <>
      {people.length > 0 && (
        <ListGroup variant="list">
          {people.map((each) => (
            <PersonRow
              key={each.conversationId}
              conversation={each}
              receiverId={receiverId}
              onPick={onPick}
            />
          ))}
        </ListGroup>
      )}
      {isWhole && people.length === 0 && <MutedText>{t('forward.empty')}</MutedText>}
      {!isWhole && hasFailed && <LoadFailedPanel compact onRetry={retry} />}
      {!isWhole && !hasFailed && (
        <div className="grid place-items-center py-4">
          <Spinner label={common('states.loading')} />
        </div>
      )}
    </>
  )
}

interface PersonRowProps extends Pick<ForwardPickerProps, 'receiverId' | 'onPick'> {
  conversation: Conversation
}

function PersonRow({ conversation, receiverId, onPick }: PersonRowProps) {
  const { t } = useTranslation('chat')
  const userId = useAuthStore((state) => state.userId)
  const person = conversation.participants.find((each) => each.userId !== userId)
  const name = person ? displayNameFor(person) : t('window.fallbackChat')
  const picture = useAssetUrl(person?.avatarUrl)
  const isReceiving = conversation.conversationId === receiverId
  return (
    <ListRow
      aria-busy={isReceiving || undefined}
      disabled={receiverId !== null}
      leading={<PersonAvatar name={name} src={picture} />}
      title={<bdi>{name}</bdi>}
      trailing={isReceiving && <Spinner />}
      chevron={false}
      onClick={() => onPick(conversation)}
      className={isReceiving ? 'disabled:opacity-100' : undefined}
    />
  )
}
