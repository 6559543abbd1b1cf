import { Home, RotateCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { isRouteErrorResponse, useNavigate, useRouteError } from 'react-router'
import { ErrorPanel } from './ErrorPanel.tsx'
import { PlainButton } from './PlainButton.tsx'

/** Takes the place of the one route that failed; the shell around it stays. */
export function RouteErrorPage() {
  const { t } = useTranslation()
  const navigate = useNavigate()
  const error = useRouteError()
  const said = isRouteErrorResponse(error)
    ? error.statusText
    : error instanceof Error && error.message
  return (
    <ErrorPanel
      title={t('errorPage.title')}
      body={t('errorPage.body')}
      detailsLabel={t('errorPage.detailsLabel')}
      message={said || t('errorPage.unexpected')}
      support={t('errorPage.support')}
      actions={
        <>
          <PlainButton tone="brand" onClick={() => location.reload()}>
            <RotateCw aria-hidden="true" size={20} strokeWidth={1.8} />
            {t('errorPage.reload')}
          </PlainButton>
          <PlainButton onClick={() => void navigate('/')}>
            <Home aria-hidden="true" size={20} strokeWidth={1.8} />
            {t('errorPage.home')}
          </PlainButton>
        </>
      }
    />
  )
}
