import { ArrowDown } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { localizeDigits } from '#ui/time/format.ts'

/** Tells the reader who is further up what has arrived, and takes them there. */
export function NewMessagesButton({ onPress }: { onPress: () => void }) {
  const { t, i18n } = useTranslation('chat')
  const count = useChatUiStore((state) => state.newMessagesCount)
  // What it said is still to be read while it slides away.
  const [shownCount, setShownCount] = useState(count)
  if (count > 0 && count !== shownCount) setShownCount(count)
  const num = localizeDigits(shownCount, i18n.language)

  return (
    <div className="pointer-events-none absolute inset-x-0 bottom-3 z-bar flex justify-center">
      <button
        type="button"
        aria-label={t('window.jumpToLatest')}
        title={t('window.jumpToLatest')}
        onClick={onPress}
        className={`pointer-events-auto flex min-h-tap items-center gap-2 rounded-pill border border-hairline bg-card px-4 text-small font-semibold text-teal shadow-float transition-[opacity,transform,visibility] duration-base ${
          count > 0 ? '' : 'invisible translate-y-2 opacity-0'
        }`}
      >
        <ArrowDown aria-hidden="true" size={18} />
        {t('window.newMessages', { count: shownCount, num })}
      </button>
    </div>
  )
}
