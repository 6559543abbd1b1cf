import { useQuery } from '@tanstack/react-query'
import { Power } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { toast } from '#ui/toast.ts'
import { consentRead } from './reads.ts'
import { isPractitionerConsentValid } from './records.ts'
import { useConsentChange } from './use-consent-change.ts'
import '#skills/practitioner-texts.ts'

export function AssistantSwitchOffRow() {
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner.assistant.off' })
  const consent = useQuery({ ...consentRead, retry: false })
  const withdraw = useConsentChange('withdraw')
  const [isAsking, setAsking] = useState(false)

  function ask(): void {
    withdraw.reset()
    setAsking(true)
  }
  function onSuccess(): void {
    setAsking(false)
    toast.success(t('done'))
  }
  return (
    <>
      {isPractitionerConsentValid(consent.data) && (
        <ListGroup variant="list" caption={t('caption')}>
          <ListRow
            wrap
            chevron={false}
            icon={<Power />}
            title={t('row')}
            caption={t('rowHint')}
            onClick={ask}
          />
        </ListGroup>
      )}
      <ConfirmSheet
        open={isAsking}
        onOpenChange={setAsking}
        tone="brand"
        title={t('title')}
        points={[t('pointReplies'), t('pointKept'), t('pointAgain')]}
        confirmLabel={t('confirm')}
        cancelLabel={t('cancel')}
        busy={withdraw.isPending}
        error={withdraw.isError && t('failed')}
        onConfirm={() => withdraw.mutate(undefined, { onSuccess })}
      />
    </>
  )
}
