/*
 * Floats a button that opens the new chat dialog, and loads the code of that dialog apart from its
 * own. The two share no props: the button opens the modal through useUrlModal, and the dialog
 * reads it from there.
 */
import { Plus } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { useUrlModal } from '#ui/url-modal.ts'

const NewChat = lazyPart(
  () => import('./NewChat.tsx').then((m) => m.NewChat),
  () => useUrlModal('new-chat'),
)

/** The round button that floats over the conversations, with the dialog that it opens. */
export const NewChatButton = memo(function NewChatButton() {
  const { t } = useTranslation('auth')
  // The name must match the one in NewChatDialog, or a click would open nothing.
  const { isOpen, open } = useUrlModal('new-chat')
  return (
    <>
      <button
        type="button"
        aria-label={t('sidebar.newChatAria')}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={open}
        className="absolute bottom-[calc(var(--qu-safe-bottom)+1rem)] end-4 z-float grid size-14 place-items-center rounded-pill bg-cta text-on-dark shadow-float transition-colors duration-fast hover:bg-cta-hover"
      >
        <Plus aria-hidden="true" size={24} />
      </button>
      <AfterPaint>
        <NewChat />
      </AfterPaint>
    </>
  )
})
