import { History } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { ListRow } from '#ui/lists/ListRow.tsx'

/** Stands on every profile, so it needs only the texts that the journey brings. */
export function CareHistoryEntryRow({ onOpen }: { onOpen: () => void }) {
  const { t } = useTranslation('lumeth')
  return (
    <ListRow
      data-testid="care-history-row"
      icon={<History />}
      title={t('history.title')}
      caption={t('history.rowCaption')}
      onClick={onOpen}
    />
  )
}
