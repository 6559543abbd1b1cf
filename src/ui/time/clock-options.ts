const twoDigits = (value: number) => String(value).padStart(2, '0')

export const HOUR_OPTIONS = Array.from({ length: 24 }, (_, hour) => twoDigits(hour))
export const MINUTE_OPTIONS = Array.from({ length: 12 }, (_, step) => twoDigits(step * 5))

/** Both are empty for a text that is not shaped like a time. */
export function timeParts(time: string): { hour: string; minute: string } {
  const [, hour = '', minute = ''] = /^(\d\d):(\d\d)$/.exec(time) ?? []
  return { hour, minute }
}

export function roundMinuteToStep(text: string): string {
  const minute = Number(text)
  if (!text.trim() || !Number.isFinite(minute)) return ''
  return twoDigits(Math.min(55, Math.round(minute / 5) * 5))
}
