import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { ConversationSearch } from '../details/search/ConversationSearch.tsx'
import type { JumpToMatch } from './chat-window-props.ts'

interface RoomSearchSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  conversationId: string
  title: string
  userId: string | null
  onJumpToMatch: JumpToMatch
}

/** The search in the chat of a room, whose page brings the texts. */
export function RoomSearchSheet({ open, onOpenChange, title, ...props }: RoomSearchSheetProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'details' })
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" className={`${bottomSheetClass} h-[var(--qu-sheet-h)] !pb-0`}>
        <SheetGrab />
        <SheetTitle className={`${sheetTitleClass} !pb-0`}>{t('actionSearch')}</SheetTitle>
        <SheetDescription className="flex-none truncate pe-tap">
          {t('searchScope', { room: isolated(title) })}
        </SheetDescription>
        <div className="-mx-4 flex min-h-0 flex-1 flex-col">
          <ConversationSearch
            conversationId={props.conversationId}
            currentUserId={props.userId}
            peerName={title}
            onJumpToMessage={(...match) => {
              onOpenChange(false)
              props.onJumpToMatch(...match)
            }}
          />
        </div>
      </SheetContent>
    </Sheet>
  )
}
