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
  const titleId = useId()
  return (
    <Card role="group" aria-labelledby={titleId} className="flex flex-col gap-3">
      <SectionTitle id={titleId} className="text-body">
        {t('profile.abilities.talksQ')}
      </SectionTitle>
      <div className="flex flex-wrap gap-x-2 gap-y-3">
        {TALKS_VALUES.map((value) => (
          <Chip
            key={value}
            pressed={value === talks}
            icon={value === talks && <Check />}
            disabled={disabled}
            onClick={() => onTalks(value)}
          >
            {t(`profile.abilities.talks.${value}`)}
          </Chip>
        ))}
      </div>
      {talksNote}
    </Card>
  )
}
