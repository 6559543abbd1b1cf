import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import type { CareSide, CareWindow } from '../api/records.ts'
import { usePartyName } from '../names.ts'
import { formatClock } from '../rules/labels.ts'
import './texts.ts'

export const clockSpan = (
  { startsAt, endsAt }: Pick<CareWindow, 'startsAt' | 'endsAt'>,
  language: string,
) =>
  [startsAt, endsAt]
    .map((at) => formatClock(at, language))
    .filter(Boolean)
    .join('–')

/** Who takes part in a window, and what it is called on this side. */
export function useWindowNames(window: CareWindow, side: CareSide) {
  const { t } = useTranslation('lumeth')
  const host = usePartyName(window.hostUid, window.hostName, t('care.hostFallback'))
  const family = usePartyName(window.seekerUid, window.seekerName, t('care.familyFallback'))
  const child = window.personName.trim() || t('care.childFallback')
  const otherParty = isolated(side === 'host' ? family : host)
  const title =
    side === 'host'
      ? t('care.forChild', { child: isolated(child), name: otherParty })
      : t('care.withHost', { name: otherParty })
  return { host, child, otherParty, title }
}
