import { useTranslation } from 'react-i18next'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { useSessionQuestion } from './question.ts'
import '../texts.ts'

export function SessionConflictSheet(props: { open: boolean; onOpenChange(open: boolean): void }) {
  const { t } = useTranslation('calls', { keyPrefix: 'live.conflict' })
  const { question, isEnding } = useSessionQuestion()
  return (
    <ConfirmSheet
      {...props}
      title={t('title')}
      description={t('body')}
      confirmLabel={t('endAndJoin')}
      cancelLabel={t('cancel')}
      onConfirm={() => question?.confirm()}
      busy={isEnding}
    />
  )
}
