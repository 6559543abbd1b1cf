import type { Clock } from '../../ground/clock.ts'

const YEAR_MS = 365.25 * 24 * 60 * 60 * 1000

const GIRLS = ['آیدا', 'پریا', 'درسا', 'ستایش', 'غزل', 'کیمیا', 'مهسا', 'نگار', 'هلیا', 'یکتا']
const BOYS = ['آرمان', 'پویا', 'دانیال', 'سهیل', 'شایان', 'علی', 'کسری', 'مانی', 'نیما', 'یاسین']
const FAMILIES = ['بهاری', 'دریایی', 'سپهری', 'کوهی', 'گلستانی', 'مهرآیین', 'نوری']

export const bornBefore = (clock: Clock, years: number) =>
  new Date(clock.now() - years * YEAR_MS).toISOString().slice(0, 10)

/** For long lists: the first 140 all have different full names. */
export function inventedChild(index: number) {
  const isGirl = index % 2 === 0
  const names = isGirl ? GIRLS : BOYS
  return {
    firstName: names[Math.floor(index / 2) % names.length] ?? '',
    lastName: FAMILIES[index % FAMILIES.length] ?? '',
    sex: isGirl ? 'girl' : 'boy',
    years: 2.5 + (index % 9),
  } as const
}
