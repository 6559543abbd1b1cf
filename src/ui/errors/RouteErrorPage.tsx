import { Home, RotateCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { isRouteErrorResponse, useLocation, useNavigate, useRouteError } from 'react-router'
import { PERSONA_HOMES } from '#core/persona/model.ts'
import { AppButton } from '../controls/AppButton.tsx'
import { ErrorPanel } from './ErrorPanel.tsx'

/** Takes the place of the one route that failed; the shell around it stays. */
export function RouteErrorPage() {
  const { t } = useTranslation(['common', 'auth'])
  const navigate = useNavigate()
  const error = useRouteError()
  const isPractitioner = useLocation().pathname.startsWith(PERSONA_HOMES.practitioner)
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
          <AppButton
            onClick={() =>
              void navigate(PERSONA_HOMES[isPractitioner ? 'practitioner' : 'guardian'])
            }
          >
            <Home aria-hidden="true" size={20} />
            {t(isPractitioner ? 'auth:notFound.backHome' : 'errorPage.home')}
          </AppButton>
        </>
      }
    />
  )
}
