import { type ComponentProps, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import type { BoxTexts } from './medication-rules.ts'

interface FieldProps<Value, Changed = Value> {
  value: Value
  onChange: (value: Changed) => void
}

/** An empty field has no direction of its own: "auto" would put a Persian placeholder on the left. */
export const directionOf = (value: string) => (value ? 'auto' : undefined)

type LineProps = FieldProps<string> & Omit<ComponentProps<'textarea'>, 'value' | 'onChange'>

/** For one line, which takes more on the screen: a dose whose end is out of view is another dose. */
export function LineInput({ value, onChange, ...rest }: LineProps) {
  return (
    <Textarea
      {...rest}
      rows={1}
      dir={directionOf(value)}
      autoComplete="off"
      // A keyboard would "correct" the name of a medicine into a word that it knows.
      autoCorrect="off"
      spellCheck={false}
      value={value}
      onKeyDown={(event) => {
        if (event.key !== 'Enter' || event.nativeEvent.isComposing) return
        event.preventDefault()
        event.currentTarget.form?.querySelector<HTMLElement>('[type="submit"]')?.click()
      }}
      onChange={(event) => onChange(event.target.value.replace(/\n/g, ' '))}
      className={`${fieldInputClass()} py-3.5 medium:text-body`}
    />
  )
}

export function NameAndStrengthFields(props: FieldProps<BoxTexts, Partial<BoxTexts>>) {
  const { value, onChange } = props
  const { t } = useTranslation('journey')
  const id = useId()
  return (
    <>
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={`${id}-name`}>{t('medPhoto.nameField')}</FieldLabel>
        <LineInput id={`${id}-name`} value={value.name} onChange={(name) => onChange({ name })} />
      </div>
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={`${id}-strength`}>{t('medPhoto.strengthField')}</FieldLabel>
        <LineInput
          id={`${id}-strength`}
          aria-describedby={`${id}-hint`}
          value={value.strength}
          onChange={(strength) => onChange({ strength })}
        />
        <FieldHint id={`${id}-hint`}>{t('medPhoto.strengthHint')}</FieldHint>
      </div>
    </>
  )
}

interface MedicationNoteFieldProps extends FieldProps<string> {
  label?: string
  hint?: string
}

export function MedicationNoteField({ label, ...rest }: MedicationNoteFieldProps) {
  const { t } = useTranslation('journey')
  return (
    <WritingField
      label={label ?? t('medEdit.noteField')}
      rows={4}
      placeholder={t('medPhoto.ask.notePh')}
      {...rest}
    />
  )
}
