import { useEffect, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import {
  conversationSettingsApi,
  type UserReport,
} from '#realtime/conversations/conversations-client.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { ChoiceRow } from '#ui/lists/ChoiceRow.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import {
  SheetDescription,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { toast } from '#ui/toast.ts'

const reportReasons = [
  { reason: 'spam', text: 'reasonSpam' },
  { reason: 'harassment', text: 'reasonHarassment' },
  { reason: 'inappropriate', text: 'reasonInappropriate' },
  { reason: 'impersonation', text: 'reasonImpersonation' },
  { reason: 'other', text: 'reasonOther' },
] as const

type ReportReason = UserReport['reason']

/** What somebody typed counts only beside "something else", where the field for it stands. */
function reportText(reason: ReportReason, typed: string): Pick<UserReport, 'text'> {
  const text = typed.trim()
  return reason === 'other' && text ? { text } : {}
}

interface ReportFormProps {
  name: string
  reportedUserId: string
  conversationId: string
  onBlock: () => Promise<boolean>
  onDone: (wasBlocked: boolean) => void
}

export function ReportForm(props: ReportFormProps) {
  const { name, reportedUserId, conversationId, onBlock, onDone } = props
  const { t } = useTranslation(['details', 'common'])
  const titleId = useId()
  const [reason, setReason] = useState<ReportReason | null>(null)
  const [typed, setTyped] = useState('')
  const [alsoBlock, setAlsoBlock] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const isWriting = typed !== ''
  useEffect(() => (isWriting ? holdPage() : undefined), [isWriting])

  async function submit(chosen: ReportReason): Promise<void> {
    const isSamePerson = samePersonCheck()
    setBusy(true)
    try {
      await conversationSettingsApi.submitReport({
        reportedUserId,
        conversationId,
        reason: chosen,
        ...reportText(chosen, typed),
        alsoBlock,
      })
      // The next person on this device has blocked nobody.
      if (!isSamePerson()) return
      onDone(alsoBlock && (await onBlock()))
    } catch {
      if (!isSamePerson()) return
      toast.error(t('common:states.error'))
      setBusy(false)
    }
  }

  return (
    <>
      <SheetTitle id={titleId} className={`${sheetTitleClass} pb-1 pe-tap`}>
        {t('reportTitle', { name })}
      </SheetTitle>
      <SheetDescription className="flex-none pb-4">{t('reportSub', { name })}</SheetDescription>
      <div className={`${sheetBodyClass} space-y-3`}>
        <ChoiceList
          labelledBy={titleId}
          choices={reportReasons.map(({ reason: value, text }) => ({ value, title: t(text) }))}
          chosen={reason}
          onChoose={setReason}
          disabled={isBusy}
        />
        {reason === 'other' && (
          <Textarea
            rows={3}
            dir="auto"
            value={typed}
            placeholder={t('otherPh')}
            aria-label={t('otherPh')}
            onChange={(event) => setTyped(event.target.value)}
          />
        )}
        <ListGroup>
          <ChoiceRow
            type="checkbox"
            title={t('alsoBlock', { name })}
            checked={alsoBlock}
            disabled={isBusy}
            onChange={setAlsoBlock}
          />
        </ListGroup>
      </div>
      <AppButton
        variant="brand"
        size="lg"
        block
        className="mt-4 flex-none"
        busy={isBusy}
        disabled={!reason}
        onClick={() => reason && void submit(reason)}
      >
        {t('submit')}
      </AppButton>
    </>
  )
}
