import { useLayoutEffect } from 'react'
import { useTranslation } from 'react-i18next'

/**
 * What the client shows while it finds out who is here. The page has drawn it before any script came
 * (index.html), and this leaves it there.
 */
export function SplashScreen() {
  const { t } = useTranslation()
  useLayoutEffect(() => {
    document.body.classList.add('is-starting')
    return () => document.body.classList.remove('is-starting')
  }, [])
  return (
    <div role="status" className="fixed inset-0 z-splash">
      <span className="sr-only">{t('states.loading')}</span>
    </div>
  )
}
