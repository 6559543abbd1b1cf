import { ChevronDown, ChevronUp, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { localizeDigits } from '#ui/time/format.ts'

interface SearchJumpBarProps {
  /** Which match is shown; 0 is the newest. */
  index: number
  total: number
  /** Whether older messages are being loaded, because the match lies further back. */
  isLoading: boolean
  /** Given when the way to the match could not be loaded. */
  onRetry?: () => void
  onOlder: () => void
  onNewer: () => void
  onClose: () => void
}

/** Leads from one match to the next. Its texts came with the search that found them. */
export function SearchJumpBar(props: SearchJumpBarProps) {
  const { index, total, isLoading, onRetry, onOlder, onNewer, onClose } = props
  const { t, i18n } = useTranslation('details')
  const { t: common } = useTranslation()
  const digits = (count: number) => localizeDigits(count, i18n.language)
  return (
    <div className="flex flex-none items-center border-t border-hairline bg-card px-2 wide:px-4">
      <p
        aria-live="polite"
        className="flex min-w-0 flex-1 items-center gap-2 px-2 text-small text-text-secondary"
      >
        {t('jumpOf', { i: digits(total === 0 ? 0 : index + 1), n: digits(total) })}
        {isLoading && (
          <>
            <Spinner size={16} />
            {common('states.loading')}
          </>
        )}
      </p>
      {onRetry && (
        <AppButton size="sm" variant="text" onClick={onRetry}>
          {common('actions.retry')}
        </AppButton>
      )}
      <IconButton aria-label={t('olderAria')} disabled={index >= total - 1} onClick={onOlder}>
        <ChevronUp aria-hidden="true" size={22} />
      </IconButton>
      <IconButton aria-label={t('newerAria')} disabled={index <= 0} onClick={onNewer}>
        <ChevronDown aria-hidden="true" size={22} />
      </IconButton>
      <IconButton aria-label={t('closeSearchAria')} onClick={onClose}>
        <X aria-hidden="true" size={22} />
      </IconButton>
    </div>
  )
}
