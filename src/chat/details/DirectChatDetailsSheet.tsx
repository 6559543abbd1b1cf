import { ChevronLeft } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Sheet } from '#ui/overlays/Sheet.tsx'
import { SheetContent } from '#ui/overlays/SheetContent.tsx'
import { SheetDescription } from '#ui/overlays/SheetDescription.tsx'
import { SheetTitle } from '#ui/overlays/SheetTitle.tsx'
import { ContactPage } from './ContactPage.tsx'
import { ConversationSearch } from './ConversationSearch.tsx'
import type { Contact } from './contact.ts'
import { SharedMediaPanel } from './SharedMediaPanel.tsx'
import { useOpenings } from './use-openings.ts'
import './texts.ts'

interface DirectChatDetailsSheetProps extends Contact {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export function DirectChatDetailsSheet({
  open,
  onOpenChange,
  ...contact
}: DirectChatDetailsSheetProps) {
  const opening = useOpenings(open)
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent
        hideClose
        className="flex w-full flex-col overflow-hidden px-0 pb-0 pt-safe-top small:max-w-[24rem]"
      >
        <DetailsPages key={opening} contact={contact} close={() => onOpenChange(false)} />
      </SheetContent>
    </Sheet>
  )
}

const TITLES = { main: 'title', media: 'mediaTitle', search: 'searchRow' } as const

type DetailsPage = keyof typeof TITLES

function DetailsPages({ contact, close }: { contact: Contact; close: () => void }) {
  const { t } = useTranslation('details')
  const [page, setPage] = useState<DetailsPage>('main')
  const { conversation, currentUserId, peerName, onJumpToMessage } = contact
  const { conversationId } = conversation
  const shared = { conversationId, currentUserId, peerName }
  const isMain = page === 'main'
  const isSearch = page === 'search'
  const back = (
    <button
      type="button"
      aria-label={t(isMain ? 'close' : 'back')}
      onClick={isMain ? close : () => setPage('main')}
      className="grid size-tap flex-none place-items-center rounded-field text-heading transition-colors duration-fast hover:bg-cream-warm"
    >
      <ChevronLeft aria-hidden="true" size={24} className="rtl:-scale-x-100" />
    </button>
  )
  return (
    <>
      <div className={isSearch ? 'sr-only' : 'flex min-h-14 flex-none items-center gap-1 px-2'}>
        {!isSearch && back}
        <SheetTitle className="truncate">{t(TITLES[page])}</SheetTitle>
        <SheetDescription className="sr-only">{t('sheetDescription')}</SheetDescription>
      </div>
      {isMain && <ContactPage {...contact} close={close} open={setPage} />}
      {page === 'media' && <SharedMediaPanel {...shared} />}
      {isSearch && (
        <ConversationSearch {...shared} leading={back} onJumpToMessage={onJumpToMessage} />
      )}
    </>
  )
}
