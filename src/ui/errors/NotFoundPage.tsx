import { Home, Map as MapIcon } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { PlainButton } from './PlainButton.tsx'

/** Answers every address that leads nowhere. */
export function NotFoundPage() {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  return (
    <main className="flex min-h-screen flex-col items-center justify-center px-6 text-center">
      <div className="qu-rise flex w-full max-w-[26.25rem] flex-col items-center gap-4">
        <span className="grid size-14 place-items-center rounded-card bg-sage-tint text-sage-text">
          <MapIcon aria-hidden="true" size={28} strokeWidth={1.8} />
        </span>
        <h1 className="text-display font-bold text-heading">{t('notFound.title')}</h1>
        <p className="max-w-[34ch] text-text-secondary">{t('notFound.body')}</p>
        <PlainButton tone="brand" onClick={() => void navigate('/')}>
          <Home aria-hidden="true" size={20} strokeWidth={1.8} />
          {t('notFound.backHome')}
        </PlainButton>
      </div>
    </main>
  )
}
