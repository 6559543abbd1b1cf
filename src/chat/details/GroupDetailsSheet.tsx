import { ChevronLeft } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '#core/session/page-session.ts'
import { Sheet } from '#ui/overlays/Sheet.tsx'
import { SheetContent } from '#ui/overlays/SheetContent.tsx'
import { SheetDescription } from '#ui/overlays/SheetDescription.tsx'
import { SheetTitle } from '#ui/overlays/SheetTitle.tsx'
import type { JumpToMatch } from '../window/chat-window-props.ts'
import { ConversationSearch } from './ConversationSearch.tsx'
import { GroupPage, type GroupPageProps } from './GroupPage.tsx'
import { useOpenings } from './use-openings.ts'
import './texts.ts'

interface GroupDetailsSheetProps extends Omit<GroupPageProps, 'close' | 'openSearch'> {
  open: boolean
  onOpenChange: (open: boolean) => void
  onJumpToMessage?: JumpToMatch
}

/** Everything about a group or a channel, for its members and for those who look after it. */
export function GroupDetailsSheet({ open, onOpenChange, ...group }: GroupDetailsSheetProps) {
  const opening = useOpenings(open)
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent
        hideClose
        className="flex w-full flex-col overflow-hidden px-0 pb-0 pt-safe-top small:max-w-[24rem]"
      >
        <GroupPages key={opening} {...group} close={() => onOpenChange(false)} />
      </SheetContent>
    </Sheet>
  )
}

type GroupPagesProps = Omit<GroupPageProps, 'openSearch'> &
  Pick<GroupDetailsSheetProps, 'onJumpToMessage'>

function GroupPages({ onJumpToMessage, ...group }: GroupPagesProps) {
  const { conversation, close } = group
  const { t } = useTranslation('details')
  const { t: chat } = useTranslation('chat')
  const ownUserId = useAuthStore((state) => state.userId)
  const [isSearching, setSearching] = useState(false)
  const back = (
    <button
      type="button"
      aria-label={t(isSearching ? 'back' : 'close')}
      onClick={isSearching ? () => setSearching(false) : close}
      className="grid size-tap flex-none place-items-center rounded-field text-heading transition-colors duration-fast hover:bg-cream-warm"
    >
      <ChevronLeft aria-hidden="true" size={24} className="rtl:-scale-x-100" />
    </button>
  )
  return (
    <>
      <div className={isSearching ? 'sr-only' : 'flex min-h-14 flex-none items-center gap-1 px-2'}>
        {!isSearching && back}
        <SheetTitle className="truncate">{chat('group.title')}</SheetTitle>
        <SheetDescription className="sr-only">{chat('group.sheetDescription')}</SheetDescription>
      </div>
      {/* It stays, so that what was typed and picked there does, too. */}
      <div hidden={isSearching} className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <GroupPage {...group} openSearch={() => setSearching(true)} />
      </div>
      {isSearching && (
        <ConversationSearch
          conversationId={conversation.conversationId}
          currentUserId={ownUserId}
          peerName={conversation.title ?? ''}
          leading={back}
          onJumpToMessage={(...match) => {
            setSearching(false)
            close()
            onJumpToMessage?.(...match)
          }}
        />
      )}
    </>
  )
}
