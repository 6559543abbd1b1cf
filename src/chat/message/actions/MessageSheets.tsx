import { useState } from 'react'
import { DeleteMessageSheet } from './DeleteMessageSheet.tsx'
import type { MessageActionsMenuProps } from './MessageActionsMenu.tsx'
import { MessageActionsSheet } from './MessageActionsSheet.tsx'

export interface MessageSheetsProps extends MessageActionsMenuProps {
  onReact: (code: number) => void
}

/** What a message opens; fetched when the first one does. */
export function MessageSheets(props: MessageSheetsProps) {
  const { message, isOwn, conversationId } = props
  const [isDeleting, setDeleting] = useState(false)
  return (
    <>
      <MessageActionsSheet {...props} onDelete={() => setDeleting(true)} />
      <DeleteMessageSheet
        open={isDeleting}
        onOpenChange={setDeleting}
        messageId={message._id}
        conversationId={conversationId}
        isOwn={isOwn}
      />
    </>
  )
}
