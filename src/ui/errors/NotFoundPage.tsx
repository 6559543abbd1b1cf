import { Home, Map as MapIcon } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { AppButton } from '../controls/AppButton.tsx'
import { EmptyState } from '../status/EmptyState.tsx'

/** Answers every address that leads nowhere. */
export function NotFoundPage() {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  return (
    <main className="flex min-h-screen flex-col items-center justify-center">
      <EmptyState
        className="qu-rise max-w-[26.25rem]"
        icon={<MapIcon />}
        isPage
        title={t('notFound.title')}
        body={t('notFound.body')}
        action={
          <AppButton variant="brand" onClick={() => void navigate('/')}>
            <Home aria-hidden="true" size={20} />
            {t('notFound.backHome')}
          </AppButton>
        }
      />
    </main>
  )
}
