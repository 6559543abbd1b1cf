/*
 * Holds the durations on offer for a mute and puts the end of a running one into words, by
 * calendar days rather than by hours left.
 */
import type { TFunction } from 'i18next'
import type { MuteState } from '#realtime/conversations/conversations-client.ts'
import { daysFromToday, formatDayMonth, formatTime, formatWeekday } from '#ui/time/format.ts'

export const muteChoices = [
  { duration: '1h', text: 'mute1h' },
  { duration: '8h', text: 'mute8h' },
  { duration: '1d', text: 'mute1d' },
  { duration: '1w', text: 'mute1w' },
  { duration: 'forever', text: 'muteForever' },
] as const

/** Until when a conversation is muted; null when it is not. */
export function muteUntilText(
  muted: boolean | undefined,
  muteUntil: MuteState['muteUntil'],
  t: TFunction<'details'>,
  language: string,
): string | null {
  if (!muted) return null
  // No end means until further notice, and an end that cannot be parsed is told the same way
  // instead of as an invalid date.
  if (!muteUntil || Number.isNaN(Date.parse(muteUntil))) return t('muteForeverValue')
  const days = daysFromToday(muteUntil)
  // An end that has already passed lands here too and is given as a bare time.
  if (days <= 0) return t('muteUntilTime', { time: formatTime(muteUntil, language) })
  if (days === 1) return t('muteUntilTomorrow', { time: formatTime(muteUntil, language) })
  return t('muteUntilDate', {
    weekday: formatWeekday(muteUntil, language),
    date: formatDayMonth(muteUntil, language),
  })
}
