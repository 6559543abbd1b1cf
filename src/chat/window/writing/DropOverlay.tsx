import { Paperclip } from 'lucide-react'
import { useTranslation } from 'react-i18next'

/** Lies over the messages while files are dragged across them. */
export function DropOverlay({ isActive }: { isActive: boolean }) {
  const { t } = useTranslation('chat')
  return (
    <div
      className={`pointer-events-none absolute inset-2 flex items-center justify-center gap-2 rounded-card border-2 border-dashed border-teal bg-page font-semibold text-teal transition-[opacity,visibility] duration-fast ${
        isActive ? 'opacity-95' : 'invisible opacity-0'
      }`}
    >
      <Paperclip aria-hidden="true" size={22} />
      {t('window.releaseToAttach')}
    </div>
  )
}
