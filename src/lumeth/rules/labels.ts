import { textsIn } from '#core/language/language.ts'
import { lookUp } from '#lib/look-up.ts'
import { formatToman } from '#ui/text/money.ts'
import { localizeDigits } from '#ui/time/format.ts'
import type { HostPrice, NearbyCard } from '../api/records.ts'
import '../texts.ts'

export { formatTime as formatClock } from '#ui/time/format.ts'

export const texts = (language: string) => textsIn(language === 'fa' ? 'fa' : 'en', 'lumeth')

/** Writes a number with at most so many decimals: "4.5", but "4". */
export function formatDecimal(value: number, language: string, decimals = 1): string {
  if (!Number.isFinite(value)) return ''
  const digits = localizeDigits(Number(value.toFixed(decimals)), language)
  return language === 'fa' ? digits.replace('.', '٫') : digits
}

export const hoursLabel = (hours: number, language: string): string =>
  texts(language)('care.hoursN', { n: formatDecimal(hours, language, 2) })

/** What a host asks. */
export function priceLabel({ kind, amountToman }: HostPrice, language: string): string {
  const t = texts(language)
  if (kind !== 'hourly') return t(`card.${kind}`)
  return t('card.hourly', { amount: formatToman(amountToman ?? 0, language) })
}

/** What a window costs; empty while nobody has said. */
export function windowPriceLabel(priceToman: number | null, language: string): string {
  if (priceToman === null) return ''
  return priceToman === 0 ? texts(language)('care.priceFree') : formatToman(priceToman, language)
}

export function ratingLabel(avg: number, count: number, language: string): string {
  const t = texts(language)
  if (count === 0) return t('card.noRating')
  const replace = { avg: formatDecimal(avg, language), count: localizeDigits(count, language) }
  // `count` itself must be a number, and would be written in Latin digits.
  return t('card.rating', { ...replace, count, replace })
}

export function hostedLabel(hostedCount: number, language: string): string {
  const t = texts(language)
  return hostedCount > 0
    ? t('host.hostedCount', { count: hostedCount, n: localizeDigits(hostedCount, language) })
    : t('host.hostedNew')
}

export function ageBandLabel(band: string, language: string): string {
  const known = lookUp(texts(language)('card.age', { returnObjects: true }), band)
  return known ?? band.replace('_', '–')
}

/** All that a stranger is told of a child: "3–5 years · girl". */
export const childLine = (
  { ageBand, sex }: Pick<NearbyCard, 'ageBand' | 'sex'>,
  language: string,
) =>
  [ageBandLabel(ageBand, language), texts(language)(`card.sex.${sex}`)].filter(Boolean).join(' · ')

/** A picture as `useAssetUrl` takes it. The service sends it as it is stored, or as its bare id. */
export function avatarRefOf(value: string | null | undefined): string | null {
  if (!value) return null
  return /^(att:|https?:\/\/)/.test(value) ? value : `att:${value}`
}
