import { Home, RotateCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { isRouteErrorResponse, useNavigate, useRouteError } from 'react-router'
import { AppButton } from '../controls/AppButton.tsx'
import { ErrorPanel } from './ErrorPanel.tsx'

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
          <AppButton variant="brand" onClick={() => location.reload()}>
            <RotateCw aria-hidden="true" size={20} />
            {t('errorPage.reload')}
          </AppButton>
          <AppButton onClick={() => void navigate('/')}>
            <Home aria-hidden="true" size={20} />
            {t('errorPage.home')}
          </AppButton>
        </>
      }
    />
  )
}
