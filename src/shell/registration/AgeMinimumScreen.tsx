import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { localizeDigits } from '#ui/time/format.ts'

interface AgeMinimumScreenProps {
  /** Null where the service does not say. */
  minAgeYears: number | null
  onBack: () => void
}

export function AgeMinimumScreen({ minAgeYears, onBack }: AgeMinimumScreenProps) {
  const { t, i18n } = useTranslation(['auth', 'common'])
  return (
    <div data-testid="age-minimum" className="flex h-screen flex-col bg-page">
      <main className="grid min-h-0 flex-1 place-items-center overflow-y-auto px-6">
        <p role="alert" className="max-w-[34ch] text-center text-lead text-heading">
          {minAgeYears === null
            ? t('ageMinimum.bodyNoNumber')
            : t('ageMinimum.body', { n: localizeDigits(minAgeYears, i18n.language) })}
        </p>
      </main>
      <PinnedFooter>
        <AppButton variant="primary" size="lg" block onClick={onBack}>
          {t('common:actions.back')}
        </AppButton>
      </PinnedFooter>
    </div>
  )
}
