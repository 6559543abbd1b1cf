import type { UseQueryResult } from '@tanstack/react-query'
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import type { Dose, Medication } from '#account/child/records.ts'
import { normalizeDigits } from '#lib/digits.ts'
import { lookUp } from '#lib/look-up.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import {
  clockName,
  isBareNumber,
  isByOtherClock,
  isSaidByTimes,
  medicationLabel,
  sameDoseText,
} from './dose-rules.ts'
import '#journey/texts.ts'

export const FREQUENCY_LABELS = {
  once: 'medPhoto.ask.fOnce',
  twice: 'medPhoto.ask.fTwice',
  three: 'medPhoto.ask.fThree',
  needed: 'medPhoto.ask.fNeeded',
} as const

/** The letters that fit a phone's header. A longer name stands below: cut, it may be another medicine's. */
const FITS_HEADER = 20
/** The narrowest header, in sizes of the text, which people with weak eyes may have doubled. */
const HEADER_NEEDS_WIDTH = 18

export function fitsHeader(medication: Pick<Medication, 'name' | 'strength'>): boolean {
  const textSize = Number.parseFloat(getComputedStyle(document.documentElement).fontSize)
  return (
    medicationLabel(medication).length <= FITS_HEADER &&
    window.innerWidth >= HEADER_NEEDS_WIDTH * textSize
  )
}

interface RenewedProps {
  read: UseQueryResult
  children: ReactNode
}

/** Covers doses from before a long absence until they are read again: nobody may give one that was changed since. */
export function Renewed({ read, children }: RenewedProps) {
  const { t } = useTranslation('journey')
  const { isFetching, isError, isPlaceholderData, dataUpdatedAt } = read
  const isCovered = isFetching && !isError && !isPlaceholderData && dataUpdatedAt === 0
  const content = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const focused = isCovered && content.current?.querySelector<HTMLElement>(':focus')
    // What is covered loses the focus, and a keyboard would begin again at the top of the page.
    return () => {
      if (focused && document.activeElement === document.body)
        focused.focus({ preventScroll: true })
    }
  }, [isCovered])
  return (
    <div className="relative">
      {isCovered && (
        <Skeleton variant="row" aria-label={t('loading')} className="absolute inset-x-0 top-0" />
      )}
      {/* It keeps its place, or the page would jump. */}
      <div ref={content} className={`flex flex-col gap-3 ${isCovered ? 'invisible' : ''}`}>
        {children}
      </div>
    </div>
  )
}

const STATE_TONES = { active: 'sage', paused: 'neutral', stopped: 'muted' } as const

export function MedicationStateBadge({ state }: { state: Medication['state'] }) {
  const { t } = useTranslation('journey')
  return <Badge tone={STATE_TONES[state]}>{t(`medication.state.${state}`)}</Badge>
}

interface MedicationLabelProps {
  medication: Pick<Medication, 'name' | 'strength'>
  nameClass?: string
  strengthClass?: string
}

interface MedicationNameLineProps extends Pick<MedicationLabelProps, 'medication'> {
  /** As the title of a screen. */
  large?: boolean
}

export function MedicationNameLine({ medication, large = false }: MedicationNameLineProps) {
  return (
    <MedicationLabel
      medication={medication}
      nameClass={large ? 'text-lead font-bold' : 'font-semibold'}
      strengthClass="text-small font-normal text-text-secondary"
    />
  )
}

/**
 * The strength has a direction of its own: after a Persian name "250 mg/5 ml" would read "mg/5 ml 250".
 * It takes more lines where a header would cut it: "400 mg" must not end as "40".
 */
export function MedicationLabel(props: MedicationLabelProps) {
  const { medication, nameClass = '', strengthClass = '' } = props
  return (
    <bdi className="whitespace-normal [overflow-wrap:anywhere]">
      <span className={`[unicode-bidi:isolate] ${nameClass}`}>
        <WholeNumbers text={medication.name} />
      </span>{' '}
      {medication.strength && (
        <bdi className={`inline-block ${strengthClass}`}>
          <WholeNumbers text={medication.strength} />
        </bdi>
      )}
    </bdi>
  )
}

/** Breaks a long word anywhere but inside a number, which would read as two smaller ones. */
export function WholeNumbers({ text }: { text: string }) {
  return text.split(/([\d۰-۹٠-٩]+(?:[.,٫٬][\d۰-۹٠-٩]+)*)/).map((part, index) =>
    index % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: a part is known by its place alone.
      <span key={index} className="whitespace-nowrap">
        {part}
      </span>
    ) : (
      part
    ),
  )
}

interface DoseAmountProps {
  strength: string | null
  amount: string
  className?: string
}

/** Draws nothing where the amount would only repeat the strength. */
export function DoseAmount({ strength, amount, className = '' }: DoseAmountProps) {
  const { t } = useTranslation('journey')
  if (!amount.trim() || sameDoseText(strength, amount)) return null
  return (
    <span className={`[overflow-wrap:anywhere] ${className}`}>
      {isBareNumber(amount) && `${t('medPhoto.ask.sumAmount')} `}
      <bdi>
        <WholeNumbers text={amount} />
      </bdi>
    </span>
  )
}

interface ScheduleTimesProps {
  times: readonly string[]
  /** Left out where only the hours matter, as for a reminder. */
  frequency?: string
  timezone?: string
  large?: boolean
}

/** Says by whose clock the times are, where that is not this device's. */
export function ScheduleTimes({ times, frequency, timezone, large }: ScheduleTimesProps) {
  const { t, i18n } = useTranslation('journey')
  return (
    <span className="inline-flex flex-wrap items-center gap-1.5">
      {frequency !== undefined && <Frequency frequency={frequency} times={[...times]} />}
      {[...new Set(times)].map((time) => (
        <bdi
          key={time}
          dir="ltr"
          className={`whitespace-nowrap rounded-sm bg-cream-warm font-bold text-text ${large ? 'px-3 py-1.5 text-lead' : 'px-2 py-0.5 text-small'}`}
        >
          {localizeDigits(normalizeDigits(time), i18n.language)}
        </bdi>
      ))}
      {timezone && isByOtherClock({ timezone }) && (
        <span className="text-small font-semibold text-warning-text">
          {t('medication.byClock', { clock: clockName(timezone, i18n.language) })}
        </span>
      )}
    </span>
  )
}

function Frequency(dose: Pick<Dose, 'frequency' | 'times'>) {
  const { t } = useTranslation('journey')
  if (isSaidByTimes(dose)) return null
  const label = lookUp(FREQUENCY_LABELS, dose.frequency)
  return (
    <span className="text-small font-semibold text-warning-text [overflow-wrap:anywhere]">
      {t(label ?? 'medication.notDaily')}
      {!label && dose.frequency && (
        <>
          : <bdi>{dose.frequency}</bdi>
        </>
      )}
    </span>
  )
}
