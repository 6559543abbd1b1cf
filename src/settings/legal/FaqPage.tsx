import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/settings/faq.en.ts'
import fa from '#i18n/settings/faq.fa.ts'
import { Card } from '#ui/lists/Card.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { SecondaryText } from '#ui/text/StyledText.tsx'

addTexts('settings', { en, fa })

export function FaqPage() {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const { pathname } = useLocation()
  return (
    <main className={`mx-auto w-full max-w-[40rem] ${statusBarRoom(pathname)}`}>
      <ScreenHeader
        title={t('p8b.helpFaq')}
        onBack={() => void navigate('/settings')}
        backLabel={t('p8b.faqBackAria')}
      />
      <div className="px-gutter pb-10 pt-3">
        <Card padded={false} className="divide-y divide-hairline">
          {t('p8b.faq', { returnObjects: true }).map(({ q, a }) => (
            <section key={q} className="px-4 py-3.5">
              <h2 className="font-bold text-heading">{q}</h2>
              <SecondaryText className="mt-1">{a}</SecondaryText>
            </section>
          ))}
        </Card>
      </div>
    </main>
  )
}
