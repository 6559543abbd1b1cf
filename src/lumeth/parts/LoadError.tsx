import type { MouseEvent as ReactMouseEvent } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { isDoublePress } from '#ui/overlays/double-press.ts'
import { Notice } from '#ui/status/Notice.tsx'
import '../texts.ts'

/** The notice goes at once, and what stood below it slides under the finger: "Mark as done", say. */
function ignoreSecondHalf({ nativeEvent: first }: ReactMouseEvent): void {
  function onNext(next: MouseEvent): void {
    // A keyboard clicks without a place.
    if (next.detail === 0 || !isDoublePress(first, next)) return
    next.preventDefault()
    next.stopPropagation()
  }
  document.addEventListener('click', onNext, { capture: true, once: true })
}

/** Stands where a read has failed. */
export function LoadError({ message, onRetry }: { message: string; onRetry?: () => unknown }) {
  const { t } = useTranslation('lumeth')
  return (
    <div className="grid gap-3">
      <Notice tone="error" role="alert">
        {message}
      </Notice>
      {onRetry && (
        <AppButton
          className="justify-self-start"
          onClick={(event) => {
            ignoreSecondHalf(event)
            onRetry()
          }}
        >
          {t('list.retry')}
        </AppButton>
      )}
    </div>
  )
}
