import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import type { Medication, MedicationChanges } from '#account/child/records.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { type AnyDose, recordedDose } from './dose-rules.ts'
import { DoseAmount, ScheduleTimes, WholeNumbers } from './MedicationParts.tsx'
import type { MedicineWrites } from './use-medicine-writes.ts'

interface BothProps {
  recorded: ReactNode
  own: ReactNode
  ownLabel: string
}

/** What is recorded, beside what would take its place. */
function Both({ recorded, own, ownLabel }: BothProps) {
  const { t } = useTranslation('journey')
  const row = (label: string, value: ReactNode) => (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <dt>{label}</dt>
      <dd className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1 font-bold">{value}</dd>
    </div>
  )
  return (
    <dl className="mt-1 grid gap-1">
      {row(t('medEdit.recordedDose'), recorded)}
      {row(ownLabel, own)}
    </dl>
  )
}

function DoseLine({ amountPerDose, times, frequency }: AnyDose) {
  return (
    <>
      <DoseAmount strength={null} amount={amountPerDose} />
      <ScheduleTimes times={times} frequency={frequency ?? undefined} />
    </>
  )
}

export function BothDoses({ recorded, typed }: { recorded: AnyDose; typed: AnyDose }) {
  const { t } = useTranslation('journey')
  return (
    <Both
      recorded={<DoseLine {...recorded} />}
      own={<DoseLine {...typed} />}
      ownLabel={t('medEdit.typedDose')}
    />
  )
}

interface TextLineProps {
  from: Pick<Medication, 'name' | 'strength' | 'note'> | MedicationChanges
  fields: MedicationChanges
}

function TextLine({ from, fields }: TextLineProps) {
  const { t } = useTranslation('journey')
  return (['name', 'strength', 'note'] as const).map(
    (field) =>
      fields[field] !== undefined && (
        <bdi key={field} className="whitespace-pre-line [overflow-wrap:anywhere]">
          <WholeNumbers text={from[field] || t('medPhoto.ask.sumNone')} />
        </bdi>
      ),
  )
}

interface MedicineProblemsProps {
  medication: Medication
  writes: MedicineWrites
}

/** What became of the medicine's writes. Where one was replaced both are shown, and one press sets it right. */
export function MedicineProblems({ medication, writes }: MedicineProblemsProps) {
  const { t } = useTranslation('journey')
  const { dose, texts } = writes
  const both = {
    dose: dose.carries && {
      recorded: <DoseLine {...recordedDose(medication)} />,
      own: <DoseLine {...dose.carries} />,
    },
    texts: texts.carries && {
      recorded: <TextLine from={medication} fields={texts.carries} />,
      own: <TextLine from={texts.carries} fields={texts.carries} />,
    },
  }
  const replacedBy = (part: keyof typeof both) =>
    both[part] && (
      <>
        <Both {...both[part]} ownLabel={t('medication.ownChange')} />
        <AppButton size="sm" onClick={() => writes.setRight(part, medication)} className="mt-2">
          {t('medication.saveOwn')}
        </AppButton>
      </>
    )
  return (['state', 'reminder', 'dose', 'texts'] as const).map((part) => {
    const { problem, isUnsure, why } = writes[part]
    return (
      problem && (
        <ProblemNotice key={part} isUnsure={isUnsure}>
          {problem}
          {why === 'replaced' && part in both && replacedBy(part as keyof typeof both)}
        </ProblemNotice>
      )
    )
  })
}
