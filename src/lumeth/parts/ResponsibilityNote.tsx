import { useTranslation } from 'react-i18next'
import '../texts.ts'

/** Stands wherever a family is about to trust a host. */
export function ResponsibilityNote({ className }: { className?: string }) {
  const { t } = useTranslation('lumeth')
  return <p className={className}>{t('care.responsibility')}</p>
}
