import { type FormEvent, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { CARE_CODE_LENGTH, isCareCode, normaliseCareCode } from '../code.ts'
import { PinnedButton } from './CareStep.tsx'

/** Room for a hyphen and some spaces. */
const CARE_CODE_INPUT_MAX = CARE_CODE_LENGTH + 4

interface CareCodeEntryProps {
  label: string
  submitLabel: string
  initialCode: string
  busy: boolean
  error: string | null
  /** Gets the eight bare characters. */
  onSubmit: (code: string) => void
  /** The button stands in the screen's footer. */
  pinned?: boolean
}

export function CareCodeEntry(props: CareCodeEntryProps) {
  const { label, submitLabel, initialCode, busy, error, onSubmit, pinned = false } = props
  const { t } = useTranslation('care')
  const id = useId()
  const [text, setText] = useState(initialCode)
  const [isMisshapen, setMisshapen] = useState(false)
  const code = normaliseCareCode(text)
  const message = isMisshapen ? t('enter.shape') : error

  function submit(event: FormEvent) {
    event.preventDefault()
    if (busy) return
    setMisshapen(!isCareCode(code))
    if (isCareCode(code)) onSubmit(code)
  }

  return (
    <>
      <form noValidate onSubmit={submit} className="grid gap-2">
        <FieldLabel htmlFor={id}>{label}</FieldLabel>
        <input
          id={id}
          dir="ltr"
          inputMode="text"
          enterKeyHint="go"
          autoCapitalize="characters"
          autoComplete="one-time-code"
          autoCorrect="off"
          spellCheck={false}
          maxLength={CARE_CODE_INPUT_MAX}
          placeholder={t('enter.placeholder')}
          readOnly={busy}
          value={text}
          onChange={(event) => {
            setText(event.target.value)
            setMisshapen(false)
          }}
          aria-invalid={message !== null || undefined}
          aria-describedby={message ? `${id}-message` : undefined}
          className={`${fieldInputClass(message !== null)} h-16 text-center !text-title font-bold uppercase tracking-[0.12em] placeholder:font-normal`}
        />
        <ProblemNotice id={`${id}-message`} tone="warning">
          {message}
        </ProblemNotice>
        {!pinned && (
          <AppButton type="submit" variant="brand" size="lg" className="mt-2" busy={busy}>
            {submitLabel}
          </AppButton>
        )}
      </form>
      {/* Outside the form: while the button is disabled, Enter must still say what a code looks like. */}
      {pinned && (
        <PinnedButton busy={busy} disabled={!isCareCode(code)} onClick={submit}>
          {submitLabel}
        </PinnedButton>
      )}
    </>
  )
}
