import { type ComponentProps, type ReactNode, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { parseToman } from '#ui/text/money.ts'
import { SectionTitle } from '#ui/text/StyledText.tsx'
import { formatDecimal } from '../rules/labels.ts'
import { type ListingSection, parseFormNumber } from './listing.ts'

interface FormSectionProps {
  name: ListingSection
  title: string
  /** The service has refused something in this section. */
  isInvalid: boolean
  children: ReactNode
}

export function FormSection({ name, title, isInvalid, children }: FormSectionProps) {
  const titleId = useId()
  return (
    // What is wrong with a number is said above its field, which so stays in line with the one beside it.
    <Card
      role="group"
      aria-labelledby={titleId}
      aria-invalid={isInvalid || undefined}
      data-section={name}
      tabIndex={-1}
      className="flex flex-col gap-3 outline-none [&_input]:order-last aria-[invalid=true]:border-warning-text aria-[invalid=true]:ring-1 aria-[invalid=true]:ring-warning-text"
    >
      <SectionTitle id={titleId} className="text-body">
        {title}
      </SectionTitle>
      {children}
    </Card>
  )
}

interface NumberFieldProps extends Pick<ComponentProps<'input'>, 'dir' | 'inputMode'> {
  label: string
  value: number | string | null
  onChange: (value: number | string | null) => void
  isToman?: boolean
  /** What to write, also where that was no number. */
  hint?: string
}

/** A field for text: one for numbers drops Persian digits. */
export function NumberField({ value, onChange, isToman = false, hint, ...rest }: NumberFieldProps) {
  const { t, i18n } = useTranslation('lumeth')
  // "12." and "-" are on the way to a number. Once the field is left it shows what will be saved.
  const [draft, setDraft] = useState<string | null>(null)
  const shown = typeof value === 'number' ? formatDecimal(value, i18n.language, 6) : value
  const problem = hint ?? (draft === '-' ? '' : t('host.notNumber'))
  return (
    <TextField
      inputMode="decimal"
      autoComplete="off"
      {...rest}
      hint={hint}
      value={draft ?? shown ?? ''}
      onChange={(text) => {
        setDraft(text)
        onChange(isToman ? (parseToman(text) ?? text) : parseFormNumber(text))
      }}
      onBlur={() => setDraft(null)}
      error={typeof value === 'string' && !isToman ? problem : undefined}
    />
  )
}

export function Pair({ children }: { children: ReactNode }) {
  return <div className="grid grid-cols-2 items-end gap-3">{children}</div>
}

export function SwitchLine(props: ComponentProps<typeof ToggleSwitch>) {
  const id = useId()
  return (
    <div className="-me-1.5 flex items-center">
      <label htmlFor={id} className="flex-1 py-2">
        {props.label}
      </label>
      <ToggleSwitch id={id} {...props} />
    </div>
  )
}

export function Labelled({ label, children }: { label: string; children: ReactNode }) {
  return (
    <fieldset className="min-w-0">
      <legend className="mb-2">
        <FieldLabel>{label}</FieldLabel>
      </legend>
      {children}
    </fieldset>
  )
}
