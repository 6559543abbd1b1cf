/*
 * Collects a reason, an optional text and the wish to block, and sends them as a report on one
 * person. Edits live in component state; `submit` copies them into `sentReports` before the write
 * starts, and they are discarded once it is saved or when the form goes away with nothing on its
 * way. The optional block runs after the report has been accepted, and its outcome reaches the
 * parent through `onDone`.
 */
import { useEffect, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { holdPage } from '#core/page/hold-page.ts'
import { keepForms } from '#core/page/kept-forms.ts'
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
import { useLatest } from '#ui/use-latest.ts'
import { useWrite } from '#ui/use-write.ts'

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
  // Blanks alone count as no text: "other" with two spaces gives an empty object, with " rude " it
  // gives "rude". Typed words stay in the form when another reason is chosen and are left out only
  // here.
  const text = typed.trim()
  return reason === 'other' && text ? { text } : {}
}

interface Report {
  /**
   * Null until a reason is chosen; the submit button is disabled for that long.
   */
  reason: ReportReason | null
  typed: string
  alsoBlock: boolean
}

/** Reports that were sent and are not known to have arrived, by person. Only these outlast the sheet. */
const sentReports = keepForms<Report>(
  { reason: null, typed: '', alsoBlock: false },
  ({ typed }) => typed,
)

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
  // React reads this argument on the first render only. After that the kept report and the one
  // being edited are separate until `submit` copies it over.
  const [report, setReport] = useState(sentReports.useForm(reportedUserId))
  const { reason, typed, alsoBlock } = report
  // Builds on the report of the current render, so one event should make one call with all its
  // parts; a second call would undo the first.
  const change = (part: Partial<Report>) => setReport({ ...report, ...part })
  // A boolean, so the effect below runs again only when the field turns from empty to filled or
  // back, not on each key. What `holdPage` returns serves as its cleanup.
  const isWriting = typed !== ''
  useEffect(() => (isWriting ? holdPage() : undefined), [isWriting])

  // The write is named after the person, not after this form. Its boolean result says whether they
  // were blocked as well, and the `Report` is what it carries.
  const { isStill, write } = useWrite<boolean, Report>(`report ${reportedUserId}`, {
    about: t('reportTitle', { name }),
    failed: t('common:states.error'),
    onSaved({ result: wasBlocked, isWanted }) {
      sentReports.discard(reportedUserId)
      onDone(wasBlocked)
      if (!isWanted) toast.success(t('doneT'))
    },
    hasNoPlace: true,
  })
  // The cleanup below needs the value at the moment the form goes away. Reading `isStill` directly
  // would give it the one from the render in which the effect was set up.
  const isOnItsWay = useLatest(isStill)
  // Whoever closes the form gives it up, but not what is on its way.
  useEffect(
    () => () => {
      if (!isOnItsWay.current) sentReports.discard(reportedUserId)
    },
    [reportedUserId, isOnItsWay],
  )

  // Takes the reason as an argument because `report.reason` may be null; the button calls this
  // only with one that is set.
  function submit(chosen: ReportReason): void {
    // Has to come before the write, so that a form mounted again for this person while it is under
    // way starts with the same answers.
    sentReports.change(reportedUserId, report)
    void write({
      carries: report,
      second: 'double',
      // The block belonged to this press, and waits for another one.
      unsure: alsoBlock ? t('reportUnsure', { name }) : undefined,
      // Resolves to whether the person was blocked. Without the tick that is false and `onBlock`
      // is not called; with it, a failed block gives false too, yet the report still counts as
      // sent.
      async send() {
        // Made before the request, so that asking it afterwards covers the whole wait.
        const isSamePerson = samePersonCheck()
        // If this rejects, the lines after it do not run, and so `onBlock` is not called for a
        // report that failed.
        await conversationSettingsApi.submitReport({
          reportedUserId,
          conversationId,
          reason: chosen,
          ...reportText(chosen, typed),
          alsoBlock,
        })
        // The next person on this device has blocked nobody.
        return alsoBlock && isSamePerson() && (await onBlock())
      },
    })
  }

  // While the write runs, the choices and the tick are disabled and the text is read-only, so the
  // form keeps showing what was sent. "Other" can be submitted without any text.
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
          onChoose={(value) => change({ reason: value })}
          disabled={isStill}
        />
        {reason === 'other' && (
          <Textarea
            rows={3}
            value={typed}
            placeholder={t('otherPh')}
            aria-label={t('otherPh')}
            onChange={(event) => change({ typed: event.target.value })}
            readOnly={isStill}
          />
        )}
        <ListGroup>
          <ChoiceRow
            type="checkbox"
            title={t('alsoBlock', { name })}
            checked={alsoBlock}
            disabled={isStill}
            onChange={(isChosen) => change({ alsoBlock: isChosen })}
          />
        </ListGroup>
      </div>
      <AppButton
        variant="brand"
        size="lg"
        block
        className="mt-4 flex-none"
        busy={isStill}
        disabled={!reason}
        onClick={() => reason && submit(reason)}
      >
        {t('submit')}
      </AppButton>
    </>
  )
}
