import { Building2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { isolated } from '#lib/direction-overrides.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { CLINIC_TODAY_PATH, useClinicAccess } from './use-clinic-access.ts'
import './texts.ts'

export function ClinicMenuGroup() {
  const { t } = useTranslation('clinic', { keyPrefix: 'more' })
  const navigate = useNavigate()
  const access = useClinicAccess()
  if (access.status !== 'ready') return null
  const { displayName } = access.clinic
  return (
    <ListGroup variant="list" caption={t('caption')}>
      <ListRow
        wrap
        icon={<Building2 />}
        title={t('row')}
        caption={
          displayName ? t('rowCaption', { clinic: isolated(displayName) }) : t('rowCaptionNoName')
        }
        onClick={() => void navigate(CLINIC_TODAY_PATH)}
      />
    </ListGroup>
  )
}
