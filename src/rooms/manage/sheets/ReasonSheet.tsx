import { type ReactNode, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { SheetDescription } from '#ui/overlays/Sheet.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { reportReasonLabel } from '../labels.ts'
import { ROOM_REPORT_REASONS } from '../tables.ts'
import type { ReasonForm, ReasonWrite } from './use-reason-form.ts'

interface ReasonPickerProps {
  value: string | null
  onChange: (reasonId: string) => void
  disabled: boolean
}

function ReasonPicker({ value, onChange, disabled }: ReasonPickerProps) {
  const { t } = useTranslation('rooms')
  const id = useId()
  return (
    <div className="space-y-2">
      <Eyebrow id={id}>{t('manage.reasonLabel')}</Eyebrow>
      <ChoiceList
        labelledBy={id}
        choices={ROOM_REPORT_REASONS.map((id) => ({ value: id, title: reportReasonLabel(t, id) }))}
        chosen={value}
        onChoose={onChange}
        disabled={disabled}
      />
      <MutedText>{t('manage.reasonsNote')}</MutedText>
    </div>
  )
}

interface ReasonSheetProps<Known> {
  form: ReasonForm
  onClose: () => void
  texts: Record<'title' | 'description' | 'cta' | 'toast', string>
  /** Null while something else than the reason is missing. */
  write: ((reasonId: string) => ReasonWrite<Known>) | null
  danger?: boolean
  staysWhileBusy?: boolean
  /** Something was typed, which a press beside the sheet must not cost. */
  holdsWork?: boolean
  /** Above the reasons. */
  children?: ReactNode
  below?: ReactNode
  /** Right above the button, and in sight with it. */
  outcome?: ReactNode
}

/** Something that staff do for a reason, which goes into the room's history. */
export function ReasonSheet<Known = void>(props: ReasonSheetProps<Known>) {
  const { form, onClose, texts, write, danger = false, staysWhileBusy = false } = props
  const { reasonId } = form.words
  return (
    <DetailSheet
      title={texts.title}
      busy={staysWhileBusy && form.isStill}
      holdsWork={props.holdsWork}
      onClose={onClose}
      footer={
        <>
          <ProblemNotice isUnsure={form.isUnsure} className="mb-3">
            {form.problem}
          </ProblemNotice>
          {props.outcome}
          <AppButton
            variant={danger ? 'danger' : 'brand'}
            size="lg"
            block
            busy={form.isBusy}
            disabled={!write || !reasonId}
            onClick={() => write && reasonId && form.submit(write(reasonId), texts.toast)}
          >
            {texts.cta}
          </AppButton>
        </>
      }
    >
      <div className="space-y-4">
        {/* It scrolls with the rest: above a phone's keyboard it would leave no room for the field. */}
        <SheetDescription>{texts.description}</SheetDescription>
        {props.children}
        <ReasonPicker
          value={reasonId}
          onChange={(chosen) => form.change({ reasonId: chosen })}
          disabled={form.isStill}
        />
        {props.below}
      </div>
    </DetailSheet>
  )
}
