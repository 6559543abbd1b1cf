import { useTranslation } from 'react-i18next'
import type { AnyDose } from './dose-rules.ts'
import { DoseAmount, ScheduleTimes } from './MedicationParts.tsx'

/** The recorded dose, beside the one that would take its place. */
export function BothDoses({ recorded, typed }: { recorded: AnyDose; typed: AnyDose }) {
  const { t } = useTranslation('journey')
  const doseOf = (label: string, dose: AnyDose) => (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <dt>{label}</dt>
      <dd className="flex flex-wrap items-center gap-x-2 gap-y-1 font-bold">
        <DoseAmount strength={null} amount={dose.amountPerDose} />
        <ScheduleTimes times={dose.times} frequency={dose.frequency ?? undefined} />
      </dd>
    </div>
  )
  return (
    <dl className="mt-1 grid gap-1">
      {doseOf(t('medEdit.recordedDose'), recorded)}
      {doseOf(t('medEdit.typedDose'), typed)}
    </dl>
  )
}
