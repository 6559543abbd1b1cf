import { BadgeCheck } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'

/** Says that the practitioner's licence has been checked. */
export function CareVerifiedMark({ className }: { className?: string }) {
  const { t } = useTranslation('care')
  return (
    <Badge tone="sage" icon={<BadgeCheck />} className={className}>
      {t('verified')}
    </Badge>
  )
}
