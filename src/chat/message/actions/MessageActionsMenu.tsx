import { Copy, Ellipsis } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { useHasBeen } from '#ui/use-has-been.ts'
import { isAcknowledged, senderIdOf } from '../bubble-facts.ts'
import { copyMessageText } from './copy-message-text.ts'
import type { MessageSheetsProps } from './MessageSheets.tsx'
import { ReactionChips } from './ReactionChips.tsx'
import { useReaction } from './use-reaction.ts'

const MessageSheets = lazyPart(
  () => import('./MessageSheets.tsx').then((m) => m.MessageSheets),
  (props) => ({ isOpen: props.sheetOpen, close: () => props.onSheetOpenChange(false) }),
)

type MessageActionsMenuProps = Omit<MessageSheetsProps, 'onReact'>

/** Everything that can be done with a message. It lies in a box of the bubble's size. */
export const MessageActionsMenu = memo(function MessageActionsMenu(props: MessageActionsMenuProps) {
  const { message, conversationId, conversationType, text, copyOnly, sheetOpen } = props
  const { t } = useTranslation(['chat', 'common'])
  const react = useReaction(message, conversationId, conversationType)
  const wasOpen = useHasBeen(sheetOpen)
  const hasChips = !copyOnly && isAcknowledged(message) && message.reactions.length > 0

  return (
    <>
      <button
        type="button"
        aria-label={copyOnly ? t('common:actions.copy') : t('actions.messageActions')}
        aria-haspopup={copyOnly ? undefined : 'dialog'}
        onClick={() => {
          if (copyOnly) void copyMessageText(text, senderIdOf(message))
          else props.onSheetOpenChange(true)
        }}
        className={`group/more absolute -top-3 grid size-tap place-items-center small:top-1.5 small:size-7 ${
          props.isOwn ? '-left-8 small:-left-[2.125rem]' : '-right-8 small:-right-[2.125rem]'
        } ${props.forceActionsVisible ? '' : SHOWN_ON_DEMAND}`}
      >
        <span className="grid size-8 place-items-center rounded-sm border border-hairline bg-card text-text-secondary group-hover/more:bg-cream-warm small:size-7">
          {copyOnly ? (
            <Copy aria-hidden="true" size={16} />
          ) : (
            <Ellipsis aria-hidden="true" size={18} />
          )}
        </span>
      </button>
      {hasChips && (
        <ReactionChips
          reactions={message.reactions}
          participants={props.participants}
          currentUserId={props.currentUserId}
          onReact={react}
        />
      )}
      {wasOpen && !copyOnly && <MessageSheets {...props} onReact={react} />}
    </>
  )
})

/** Hides the button until the message is pointed at or, on a wide screen without a pointer, touched. */
const SHOWN_ON_DEMAND =
  'pointer-events-none opacity-0 transition-opacity duration-fast focus-visible:pointer-events-auto focus-visible:opacity-100 group-focus-within/message:pointer-events-auto group-focus-within/message:opacity-100 group-hover/message:pointer-events-auto group-hover/message:opacity-100 small:group-[:hover]/message:pointer-events-auto small:group-[:hover]/message:opacity-100'
