import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useState,
} from 'react'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { refreshEverything } from '#core/cache/refresh-everything.ts'
import { AppButton } from '../controls/AppButton.tsx'
import { useOneAtATime } from '../use-one-at-a-time.ts'
import { Notice } from './Notice.tsx'

type Tell = (words: string | undefined) => () => void

const NotNewestContext = createContext<Tell>(() => () => {})

/** Has the page, or the sheet, say that something on it could not be read again. */
export function useNotNewest(isStale: boolean, words?: string): void {
  const tell = useContext(NotNewestContext)
  useLayoutEffect(() => (isStale ? tell(words) : undefined), [isStale, tell, words])
}

/**
 * Says below what scrolls, once for all that is in it, that this may not be the newest. There it covers nothing,
 * and pushes no row from under a finger.
 */
export function NotNewestPlace(props: { className: string; children: ReactNode }) {
  const { t } = useTranslation()
  const { busy, alone } = useOneAtATime()
  const [stale, setStale] = useState<readonly { words?: string }[]>([])
  const tell = useCallback<Tell>((words) => {
    const read = { words }
    setStale((before) => [...before, read])
    return () => setStale((before) => before.filter((other) => other !== read))
  }, [])
  return (
    <NotNewestContext value={tell}>
      {props.children}
      {stale[0] && (
        <Notice tone="warning" className={`mt-2 flex-none [&>*]:my-auto ${props.className}`}>
          <div className="qu-beside">
            <span role="alert">{stale[0].words ?? t('refresh.notNewest')}</span>
            <AppButton
              size="sm"
              className="-my-1 bg-card"
              busy={busy}
              onClick={() => alone(() => refreshEverything(queryClient))}
            >
              {t('actions.retry')}
            </AppButton>
          </div>
        </Notice>
      )}
    </NotNewestContext>
  )
}
