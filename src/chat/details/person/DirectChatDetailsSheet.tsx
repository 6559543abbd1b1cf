/*
 * Shows the details of a chat between two people in one sheet that swaps between contact, shared
 * media and search. The page on show is local state of the inner component: the contact page moves
 * it on through `setPage`, and `toMain` brings it back. The outer component keys the inner one by
 * a value from `useOpenings`, so a new key drops that state and starts again at the main page.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { DetailsSheet } from '../DetailsSheet.tsx'
import { ConversationSearch } from '../search/ConversationSearch.tsx'
import { SharedMediaPanel } from '../shared-media/SharedMediaPanel.tsx'
import { useOpenings } from '../use-openings.ts'
import { ContactPage } from './ContactPage.tsx'
import type { Contact } from './contact.ts'

interface DirectChatDetailsSheetProps extends Contact {
  open: boolean
  onOpenChange: (open: boolean) => void
}

export function DirectChatDetailsSheet(props: DirectChatDetailsSheetProps) {
  return <ContactSheet key={useOpenings(props.open)} {...props} />
}

/**
 * The page state takes its type from these keys, so a new page needs an entry here and a branch in
 * the sheet below. `media`, for example, is titled by `mediaTitle`.
 */
const TITLES = { main: 'title', media: 'mediaTitle', search: 'searchRow' } as const

/**
 * The sheet's own `open` is split off here, because `ContactPage` has a prop of that name which
 * takes `setPage`.
 */
function ContactSheet({ open, onOpenChange, ...contact }: DirectChatDetailsSheetProps) {
  const { t } = useTranslation('details')
  const [page, setPage] = useState<keyof typeof TITLES>('main')
  const { conversation, currentUserId, peerName, onJumpToMessage } = contact
  const shared = { conversationId: conversation.conversationId, currentUserId, peerName }
  const toMain = () => setPage('main')
  return (
    <DetailsSheet
      open={open}
      onOpenChange={onOpenChange}
      onBack={page === 'main' ? undefined : toMain}
      title={t(TITLES[page])}
      description={t('sheetDescription')}
      hidesBar={page === 'search'}
    >
      {page === 'main' && (
        <ContactPage {...contact} close={() => onOpenChange(false)} open={setPage} />
      )}
      {page === 'media' && <SharedMediaPanel {...shared} />}
      {page === 'search' && (
        <ConversationSearch {...shared} onBack={toMain} onJumpToMessage={onJumpToMessage} />
      )}
    </DetailsSheet>
  )
}
