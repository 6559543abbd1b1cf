import { localizeDigits } from '../time/format.ts'

/** Whole Toman. Grouped by hand: engines differ in Persian separators and in marks around a minus. */
export function formatToman(amount: number, language: string): string {
  const [separator, unit] = language === 'fa' ? ['٬', 'تومان'] : [',', 'Toman']
  const grouped = String(Math.trunc(amount)).replace(/\B(?=(\d{3})+$)/g, separator)
  return `${localizeDigits(grouped, language)} ${unit}`
}
