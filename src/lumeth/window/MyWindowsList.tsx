import { CalendarClock } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '#core/session/page-session.ts'
import { lookUp } from '#lib/look-up.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { Loaded } from '#ui/status/Loaded.tsx'
import { DotJoinedLines } from '#ui/text/DotJoined.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { CareSide, CareWindow } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { windowPriceLabel } from '../rules/labels.ts'
import { handoverStep, sideOf } from '../rules/window-rules.ts'
import { StatusBadge } from './StatusBadge.tsx'
import { clockSpan, useWindowNames } from './window-labels.ts'

interface MyWindowsListProps {
  onOpen: (windowId: string) => void
  onBack: () => void
}

export function MyWindowsList({ onOpen, onBack }: MyWindowsListProps) {
  const { t } = useTranslation('lumeth')
  const userId = useAuthStore((session) => session.userId)
  const { data: windows, ...loader } = useLoader(lumethKeys.windows, lumethApi.windows)
  return (
    <div className="flex flex-col gap-4">
      <ScreenHeader title={t('care.windows')} onBack={onBack} backLabel={t('care.back')} />
      <Loaded {...loader} lines={4} loading={t('list.loading')} failed={t('care.windowsError')} />
      {windows?.length === 0 && (
        <EmptyState icon={<CalendarClock />} title={t('care.windowsEmpty')} />
      )}
      {(['seeker', 'host'] as const).map((side) => {
        const own = windows?.filter((window) => sideOf(window, userId) === side) ?? []
        return (
          own.length > 0 && (
            <Section key={side} title={t(side === 'host' ? 'care.asHost' : 'care.asSeeker')}>
              <ListGroup>
                {own.map((window) => (
                  <WindowRow key={window.id} window={window} side={side} onOpen={onOpen} />
                ))}
              </ListGroup>
            </Section>
          )
        )
      })}
    </div>
  )
}

function WindowRow({
  window,
  side,
  onOpen,
}: Pick<MyWindowsListProps, 'onOpen'> & { window: CareWindow; side: CareSide }) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const { title } = useWindowNames(window, side)
  const when = [formatDayMonth(window.startsAt, language), clockSpan(window, language)]
  const notes = {
    confirm: t('handover.rowConfirmNeeded'),
    unconfirmed: t('handover.rowNotConfirmed'),
  }
  const note = lookUp(notes, handoverStep(window, side)) ?? ''
  const facts = [...when, windowPriceLabel(window.priceToman, language), note]
  const spoken = [title, ...when, t(`care.status.${window.status}`), note]
  return (
    <ListRow
      wrap
      aria-label={spoken.filter(Boolean).join(language === 'fa' ? '، ' : ', ')}
      title={title}
      caption={<DotJoinedLines parts={facts.filter(Boolean)} />}
      trailing={<StatusBadge status={window.status} />}
      onClick={() => onOpen(window.id)}
    />
  )
}
