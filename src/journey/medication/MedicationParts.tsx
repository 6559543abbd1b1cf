import { useTranslation } from 'react-i18next'
import type { Medication } from '#account/child/records.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import '#journey/texts.ts'

const STATE_TONES = { active: 'sage', paused: 'neutral', stopped: 'muted' } as const

export function MedicationStateBadge({ state }: { state: Medication['state'] }) {
  const { t } = useTranslation('journey')
  return <Badge tone={STATE_TONES[state]}>{t(`medication.state.${state}`)}</Badge>
}

interface MedicationNameLineProps {
  medication: Pick<Medication, 'name' | 'strength'>
  /** As the title of a screen. */
  large?: boolean
}

export function MedicationNameLine({ medication, large = false }: MedicationNameLineProps) {
  return (
    <MedicationLabel
      medication={medication}
      cut={large}
      nameClass={large ? 'text-lead font-bold' : 'font-semibold'}
      strengthClass="text-small font-normal text-text-secondary"
    />
  )
}

interface MedicationLabelProps {
  medication: Pick<Medication, 'name' | 'strength'>
  /** Keeps to one line by cutting a long name, never its strength. */
  cut?: boolean
  nameClass?: string
  strengthClass?: string
}

/** The strength has a direction of its own: after a Persian name "250 mg/5 ml" would read "mg/5 ml 250". */
export function MedicationLabel(props: MedicationLabelProps) {
  const { medication, cut, nameClass = '', strengthClass = '' } = props
  return (
    <bdi
      className={cut ? 'inline-flex max-w-full items-baseline gap-1.5' : '[overflow-wrap:anywhere]'}
    >
      <span className={`[unicode-bidi:isolate] ${cut ? 'truncate' : ''} ${nameClass}`}>
        {medication.name}
      </span>{' '}
      {medication.strength && (
        <bdi className={`inline-block flex-none ${strengthClass}`}>{medication.strength}</bdi>
      )}
    </bdi>
  )
}

export function ScheduleTimes({ times, large }: { times: readonly string[]; large?: boolean }) {
  const { i18n } = useTranslation()
  return (
    <span className="inline-flex flex-wrap gap-1.5">
      {[...new Set(times)].map((time) => (
        <bdi
          key={time}
          dir="ltr"
          className={`rounded-sm bg-cream-warm font-bold text-text ${large ? 'px-3 py-1.5 text-lead' : 'px-2 py-0.5 text-small'}`}
        >
          {localizeDigits(time, i18n.language)}
        </bdi>
      ))}
    </span>
  )
}
