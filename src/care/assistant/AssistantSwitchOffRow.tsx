/*
 * Offers the row that withdraws the consent, with a sheet that asks first. The row depends on the
 * cached consent, the sheet only on the local isAsking flag. Confirming sends the withdrawal, and
 * its outcome either closes the sheet or is shown in it.
 */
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
  // One failed read is enough here: without data the row is simply absent, with no notice or
  // skeleton.
  const consent = useQuery({ ...consentRead, retry: false })
  const [isAsking, setAsking] = useState(false)
  // The sheet stands beside the row, not inside its condition. Otherwise it would vanish with its
  // messages as soon as the consent turns invalid.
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
            onClick={() => setAsking(true)}
          />
        </ListGroup>
      )}
      {isAsking && <SwitchOffSheet onClose={() => setAsking(false)} />}
    </>
  )
}

function SwitchOffSheet({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner.assistant.off' })
  const withdraw = useConsentChange({
    action: 'withdraw',
    failed: t('failed'),
    // The toast comes with each completed withdrawal, but the sheet closes only when isWanted is
    // true. Closing unmounts it, and with it the state of useConsentChange.
    onDone(isWanted) {
      toast.success(t('done'))
      if (isWanted) onClose()
    },
  })
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone="brand"
      title={t('title')}
      points={[t('pointReplies'), t('pointKept'), t('pointAgain')]}
      confirmLabel={t('confirm')}
      cancelLabel={t('cancel')}
      busy={withdraw.isStill}
      error={withdraw.problem}
      isUnsure={withdraw.isUnsure}
      onConfirm={() => void withdraw.send()}
    />
  )
}
