import { useTranslation } from 'react-i18next'
import { SUPPORT_EMAIL } from '#core/config/profile.ts'
import { Card } from '#ui/lists/Card.tsx'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'

export function HelpSheet(sheet: SheetProps) {
  const { t } = useTranslation('settings')
  return (
    <SettingsSheet {...sheet} title={t('p8b.rowHelp')} note={t('p8b.helpFoot')}>
      <Card className="flex flex-wrap items-baseline justify-between gap-x-3">
        <span className="flex-none text-text-secondary">{t('p8b.helpEmailLabel')}</span>
        <bdi dir="ltr" className="select-all font-bold [overflow-wrap:anywhere]">
          {SUPPORT_EMAIL}
        </bdi>
      </Card>
    </SettingsSheet>
  )
}
