import { Copy, Forward, Info, MessageCircle, Pencil, Reply, ShieldX, Trash2 } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { canModerateMessageSender } from '#lib/room-rank.ts'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
} from '#ui/overlays/Sheet.tsx'
import { changeUnsent, startEdit } from '../../composer/unsent-messages.ts'
import { isAcknowledged, senderIdOf } from '../bubble-facts.ts'
import { useKeepDrawn } from '../keep-drawn.ts'
import type { OrdinaryMessageProps } from '../message-bubble-props.ts'
import { copyMessageText } from './copy-message-text.ts'
import { DeleteMessageSheet } from './DeleteMessageSheet.tsx'
import { ReactionPicker } from './ReactionPicker.tsx'

export interface MessageSheetsProps extends OrdinaryMessageProps {
  sheetOpen: boolean
  onSheetOpenChange: (open: boolean) => void
  onReact: (code: number) => void
}

/** What a message opens; fetched when the first one does. */
export function MessageSheets(props: MessageSheetsProps) {
  const { message, isOwn, conversationId, roomModeration } = props
  const [isDeleting, setDeleting] = useState(false)
  // Null until it is first opened: only then its sheet is fetched.
  const [isRemoving, setRemoving] = useState<boolean | null>(null)
  useKeepDrawn(isDeleting || isRemoving === true)
  const canRemove =
    !isOwn &&
    canModerateMessageSender(roomModeration?.myRole, message.senderRole ?? props.senderRole)
  return (
    <>
      <MessageActionsSheet
        {...props}
        onDelete={() => setDeleting(true)}
        onRemove={canRemove ? () => setRemoving(true) : undefined}
      />
      <DeleteMessageSheet
        open={isDeleting}
        onOpenChange={setDeleting}
        messageId={message._id}
        conversationId={conversationId}
        isOwn={isOwn}
      />
      {roomModeration && isRemoving !== null && (
        <roomModeration.RemoveSheet
          roomId={roomModeration.roomId}
          messageId={message._id}
          senderName={props.senderName}
          preview={props.text || message.text}
          open={isRemoving}
          onClose={() => setRemoving(false)}
        />
      )}
    </>
  )
}

interface MessageActionsSheetProps extends MessageSheetsProps {
  onDelete: () => void
  onRemove: (() => void) | undefined
}

function MessageActionsSheet(props: MessageActionsSheetProps) {
  const { message, text, senderName, isOwn, currentUserId, sheetOpen, onSheetOpenChange } = props
  const { conversationId, onEnterSelection, onOpenComments, onOpenInfo, canWrite = true } = props
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const { t: rooms } = useTranslation('rooms')
  const { _id: id, editableUntil } = message
  const isInTime = Date.parse(editableUntil ?? '') > serviceClock.now()
  const canEdit = canWrite && isOwn && message.text.trim() !== '' && isInTime
  const ownCodes = message.reactions.filter(({ userId }) => userId === currentUserId)

  const row = (icon: ReactNode, title: string, act: () => void, tone?: 'danger') => (
    <ListRow
      icon={icon}
      title={title}
      tone={tone}
      chevron={false}
      onClick={() => {
        // First, so that an action may open a sheet of its own.
        onSheetOpenChange(false)
        act()
      }}
    />
  )
  return (
    <Sheet open={sheetOpen} onOpenChange={onSheetOpenChange}>
      <SheetContent side="bottom" hideClose className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className="sr-only">{t('actions.messageActions')}</SheetTitle>
        <div className={sheetBodyClass}>
          {isAcknowledged(message) && (
            <ReactionPicker
              ownCodes={new Set(ownCodes.map(({ reaction }) => reaction))}
              quickOnly={props.quickReactionsOnly ?? false}
              onPick={(code) => {
                props.onReact(code)
                onSheetOpenChange(false)
              }}
            />
          )}
          <ListGroup variant="list">
            {canWrite &&
              row(<Reply className="rtl:-scale-x-100" />, t('actions.reply'), () =>
                changeUnsent(conversationId, { replyingTo: { messageId: id, text, senderName } }),
              )}
            {onEnterSelection &&
              row(<Forward className="rtl:-scale-x-100" />, t('actions.forward'), () =>
                onEnterSelection(id),
              )}
            {text.trim() !== '' &&
              row(
                <Copy />,
                common('actions.copy'),
                () => void copyMessageText(text, senderIdOf(message)),
              )}
            {canEdit &&
              row(<Pencil />, t('actions.edit'), () => startEdit(conversationId, id, message.text))}
            {onOpenComments &&
              row(<MessageCircle />, t('actions.comments'), () => onOpenComments(id))}
            {onOpenInfo && row(<Info />, t('actions.info'), () => onOpenInfo(id))}
            {row(<Trash2 />, t('actions.delete'), props.onDelete, 'danger')}
            {props.onRemove &&
              row(<ShieldX />, rooms('chatAction.removeFromRoom'), props.onRemove, 'danger')}
          </ListGroup>
        </div>
      </SheetContent>
    </Sheet>
  )
}
