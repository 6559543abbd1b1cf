import { Check } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'

interface SelectMarkProps {
  selected: boolean
  /** The id of the message's text. */
  describedBy: string
}

/** Says whether the message is selected; a press anywhere on the message reaches it. */
export function SelectMark({ selected, describedBy }: SelectMarkProps) {
  const { t } = useTranslation('chat')
  const mark = useRef<HTMLButtonElement>(null)
  const [isFirst] = useState(selected)
  useEffect(() => {
    // The sheet that began the selection is gone, and with it the keyboard's place.
    if (isFirst && document.activeElement === document.body) {
      mark.current?.focus({ preventScroll: true })
    }
  }, [isFirst])
  return (
    <button
      ref={mark}
      type="button"
      aria-label={t('selection.toggle')}
      aria-describedby={describedBy}
      aria-pressed={selected}
      className={`qu-hit grid size-6 flex-none place-items-center rounded-pill border-[1.5px] ${
        selected ? 'border-teal bg-teal text-on-dark' : 'border-input-border bg-card'
      }`}
    >
      {selected && <Check aria-hidden="true" size={16} className="[stroke-width:2.5]" />}
    </button>
  )
}
