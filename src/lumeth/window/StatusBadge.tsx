import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'
import type { CareWindowStatus } from '../api/records.ts'
import { windowStatusTone } from '../rules/window-rules.ts'

export function StatusBadge({ status }: { status: CareWindowStatus }) {
  const { t } = useTranslation('lumeth')
  return <Badge tone={windowStatusTone(status)}>{t(`care.status.${status}`)}</Badge>
}
