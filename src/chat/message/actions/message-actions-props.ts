/*
 * Describes what a message's menu takes: props picked by name from the bubble, so that their types
 * stay in step, with the text, the name and the sheet's state added.
 */
import type { MessageBubbleProps } from '../message-bubble-props.ts'

export interface MessageActionsMenuProps
  extends Pick<
    MessageBubbleProps,
    | 'message'
    | 'isOwn'
    | 'conversationId'
    | 'conversationType'
    | 'participants'
    | 'currentUserId'
    | 'copyOnly'
    | 'quickReactionsOnly'
    | 'senderRole'
    | 'roomModeration'
    | 'onEnterSelection'
    | 'onOpenComments'
    | 'onOpenInfo'
  > {
  /** As the bubble shows it. */
  text: string
  senderName: string
  /** Shows the button without a pointer. */
  forceVisible?: boolean
  /**
   * Held by the parent, because a long press on the bubble opens the same sheet.
   */
  sheetOpen: boolean
  onSheetOpenChange: (open: boolean) => void
}
