import { Check } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { TALKS_VALUES, type Talks } from '#account/child/records.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { SectionTitle } from '#ui/text/StyledText.tsx'

interface AbilitiesQuestionProps {
  talks: Talks | null
  onTalks: (talks: Talks) => void
  disabled: boolean
  talksNote?: ReactNode
}

export function AbilitiesQuestion({ talks, onTalks, disabled, talksNote }: AbilitiesQuestionProps) {
  const { t } = useTranslation('journey')
  return (
    <Card>
      <OptionGroup
        label={t('profile.abilities.talksQ')}
        options={TALKS_VALUES.map((value) => ({
          value,
          label: t(`profile.abilities.talks.${value}`),
        }))}
        value={talks}
        onPick={onTalks}
        disabled={disabled}
        note={talksNote}
      />
    </Card>
  )
}

interface OptionGroupProps<Value> {
  label: string
  options: { value: Value; label: string }[]
  value: Value | null
  onPick: (value: Value) => void
  disabled?: boolean
  note?: ReactNode
}

function OptionGroup<Value extends string>(props: OptionGroupProps<Value>) {
  const { label, options, value, onPick, disabled, note } = props
  const titleId = useId()
  return (
    <fieldset aria-labelledby={titleId} className="flex min-w-0 flex-col gap-3">
      <SectionTitle id={titleId} className="text-body">
        {label}
      </SectionTitle>
      <div className="flex flex-wrap gap-x-2 gap-y-3">
        {options.map((option) => (
          <Chip
            key={option.value}
            pressed={option.value === value}
            icon={option.value === value && <Check />}
            // Not `disabled`, which would take the keyboard's place away at every answer.
            aria-disabled={disabled}
            onClick={() => disabled || onPick(option.value)}
            className="aria-disabled:opacity-60"
          >
            {option.label}
          </Chip>
        ))}
      </div>
      {note}
    </fieldset>
  )
}
