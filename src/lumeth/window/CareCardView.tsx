import { Phone, Pill } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useProfileNames } from '#journey/profile-names.ts'
import { itemText } from '#journey/sections/item-label.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth, formatLongDate, formatTime, localizeDigits } from '#ui/time/format.ts'
import { useNow } from '#ui/time/use-now.ts'
import { LumethUnavailableError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareCard, CareWindow, ProfileSection } from '../api/records.ts'
import { ArrivalPanel } from '../handover/HandoverPanels.tsx'
import { lumethKeys } from '../keys.ts'
import { PhotoGrid } from '../parts/PhotoGrid.tsx'
import { type HandoverStep, medicationState } from '../rules/window-rules.ts'
import { holdCard, keepCard, keptCard } from './kept-cards.ts'

interface CareCardViewProps {
  window: CareWindow
  step: HandoverStep
  busy: boolean
  onConfirmArrival: () => void
}

/** Null, and no failure, for a card whose hours are over: most of it must not stay on the screen. */
async function readCard({ id, sections }: CareWindow): Promise<CareCard | null> {
  try {
    const card = await lumethApi.careCard(id)
    // To a host, "nothing recorded" would mean a child without medicines.
    const isUnshared = card.medicationStatus === 'unknown' && !sections.includes('medication')
    return isUnshared ? { ...card, medicationStatus: 'unshared' } : card
  } catch (failure) {
    if (failure instanceof LumethUnavailableError) return null
    throw failure
  }
}

export function CareCardView({ window, onConfirmArrival, ...arrival }: CareCardViewProps) {
  const { t } = useTranslation('lumeth')
  const { id, status, handover } = window
  const { data: card, ...loader } = useLoader(lumethKeys.careCard(id), () => readCard(window))
  const { state } = loader
  // Every answer is a card of its own, also one that says the same.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above.
  const readAt = useMemo(() => Date.now(), [card])
  useEffect(() => {
    if (card) keepCard(id, card)
  }, [id, card])

  if (card) {
    return (
      <>
        <ArrivalPanel {...arrival} handover={handover} onConfirm={onConfirmArrival} />
        <MutedText>{t('care.careCardNote')}</MutedText>
        <CardAge
          endsAt={window.endsAt}
          readAt={readAt}
          isOld={state.status === 'ready' && state.stale}
        />
        <CardFacts card={card} />
      </>
    )
  }
  // A child may be there before the window begins. Refused by then, the card is not for this host.
  const isKept =
    (status === 'in_progress' || state.status !== 'ready') && keptCard(id) !== undefined
  return (
    <>
      <Loaded {...loader} lines={4} loading={t('list.loading')} failed={t('care.careCardError')} />
      {state.status === 'ready' && !isKept && (
        <MutedText>{t('care.careCardUnavailable')}</MutedText>
      )}
      {isKept && <KeptCard windowId={id} isAwaited={state.status === 'loading'} />}
    </>
  )
}

/** How long a host looks at nothing but the shape of what is being read. */
const PATIENCE_MS = 1000

interface KeptCardProps {
  windowId: string
  /** It is being read, and mostly there in a moment. */
  isAwaited: boolean
}

/** What a host has seen of a card that cannot be read now, or no more. */
export function KeptCard({ windowId, isAwaited }: KeptCardProps) {
  const [openedAt] = useState(Date.now)
  const isLate = useNow(PATIENCE_MS) - openedAt >= PATIENCE_MS
  const kept = isAwaited && !isLate ? undefined : keptCard(windowId)
  useEffect(() => {
    if (kept) holdCard(windowId)
  }, [kept, windowId])
  if (!kept) return null
  return (
    <>
      <AsOf readAt={kept.readAt} />
      <CardFacts card={kept.card} />
    </>
  )
}

/** As long as nobody expects a change: a host who comes back may wait long for the next answer. */
const FRESH_MS = 300_000

interface CardAgeProps {
  endsAt: string
  readAt: number
  isOld: boolean
}

/** Says from when the card is, once it may no longer hold: nobody may give a medicine that was changed since. */
function CardAge({ endsAt, readAt, isOld }: CardAgeProps) {
  const now = useNow(10_000)
  const isOver = now >= Date.parse(endsAt)
  return isOld || isOver || now - readAt >= FRESH_MS ? <AsOf readAt={readAt} /> : null
}

function AsOf({ readAt }: { readAt: number }) {
  const { t, i18n } = useTranslation('lumeth')
  return (
    <p role="status">
      {t('care.careCardKept', {
        date: formatDayMonth(readAt, i18n.language),
        time: formatTime(readAt, i18n.language),
      })}
    </p>
  )
}

function CardFacts({ card }: { card: CareCard }) {
  const { t } = useTranslation('lumeth')
  return (
    <>
      {card.photos.length > 0 && (
        <PhotoGrid photoRefs={card.photos.map(({ photoRef }) => photoRef)} />
      )}
      {card.emergencyContact && (
        <Notice tone="warning" icon={<Phone size={20} />}>
          <b>{t('care.emergency')}:</b> <bdi dir="ltr">{card.emergencyContact}</bdi>
        </Notice>
      )}
      {card.sections.map((section) => (
        <CardSection key={section.key} section={section} />
      ))}
      <MedicationBlock card={card} />
    </>
  )
}

function CardSection({ section: { key, items } }: { section: ProfileSection }) {
  const { t } = useTranslation('lumeth')
  const { sectionTitle, choiceLabel } = useProfileNames()
  const lines = new Set(
    items.map((item) => (item.choiceKey ? choiceLabel(key, item.choiceKey) : itemText(item))),
  )
  return (
    <div>
      <Eyebrow as="h3">{sectionTitle({ key, name: key })}</Eyebrow>
      {lines.size === 0 ? (
        <MutedText>{t('care.nothingRecorded')}</MutedText>
      ) : (
        <ul className="list-disc whitespace-pre-line ps-5 marker:text-sage">
          {[...lines].map((line) => (
            <li key={line}>
              <bdi>
                <Dialled text={line} />
              </bdi>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}

function MedicationBlock({ card }: { card: CareCard }) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const { status, at } = medicationState(card, card.medicationTimes.length)
  const hasTimes = status === 'listed' && card.medicationTimes.length > 0
  const otherwise = {
    listed: 'med.listedNoTimes',
    none_declared: 'med.none',
    unknown: 'med.unknown',
    unshared: 'med.unshared',
  } as const
  return (
    <Notice
      tone={['listed', 'none_declared'].includes(status) ? 'sage' : 'info'}
      icon={<Pill size={20} />}
    >
      <h3 className="font-bold">{t(hasTimes ? 'care.medTimes' : 'med.title')}</h3>
      {hasTimes ? (
        <ul>
          {card.medicationTimes.map(({ name, times, asNeeded }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: one medicine may stand here twice.
            <li key={index}>
              {/* In its own direction: left to right, a Persian name would tear "5mg" apart. */}
              <bdi>{name}</bdi>
              {(asNeeded || times.length > 0) && ' · '}
              {asNeeded ? (
                t('med.asNeeded')
              ) : (
                <bdi dir="ltr">{localizeDigits(times.join('، '), language)}</bdi>
              )}
            </li>
          ))}
        </ul>
      ) : (
        <p>{t(otherwise[status])}</p>
      )}
      {at && <p>{t('med.noneAt', { date: formatLongDate(at, language) })}</p>}
    </Notice>
  )
}
