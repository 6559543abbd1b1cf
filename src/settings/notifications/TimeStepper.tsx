import { Minus, Plus } from 'lucide-react'
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '#ui/controls/IconButton.tsx'

interface TimeStepperProps {
  labelKey: `p8b.${'qhStart' | 'qhEnd' | 'cmpMorning' | 'cmpEvening'}`
  /** The time as it is to be read. */
  time: string
  onStep: (direction: -1 | 1) => void
}

const BUTTON = 'touch-manipulation border border-input-border'

export function TimeStepper({ labelKey, time, onStep }: TimeStepperProps) {
  const { t } = useTranslation('settings')
  const id = useId()
  return (
    <div className="flex items-center gap-1 px-4 pb-2">
      <span id={id} className="min-w-0 flex-1 text-text-secondary">
        {t(labelKey)}
      </span>
      <IconButton
        aria-label={t(`${labelKey}Earlier`)}
        className={BUTTON}
        onClick={() => onStep(-1)}
      >
        <Minus aria-hidden="true" size={20} />
      </IconButton>
      <output
        aria-labelledby={id}
        dir="ltr"
        className="min-w-16 text-center font-bold tabular-nums"
      >
        {time}
      </output>
      <IconButton aria-label={t(`${labelKey}Later`)} className={BUTTON} onClick={() => onStep(1)}>
        <Plus aria-hidden="true" size={20} />
      </IconButton>
    </div>
  )
}
