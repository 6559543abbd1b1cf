import { expect, it } from 'vitest'
import en from '#i18n/journey/medication.en.ts'
import fa from '#i18n/journey/medication.fa.ts'
import { amountInNote, amountLine, markedNote, noteWithAmount, partsOfNote } from './dose-note.ts'

const [english, persian] = [en, fa].map((texts) => texts.medPhoto.ask.sumAmount) as [string, string]

it.each([
  [english, 'a pinch, or two (60 mg)'],
  [persian, '2.5 ml (60 mg)'],
])('an amount that was written after "%s" follows the dose', (label, amount) => {
  const note = `Ends on 3 May\n${amountLine(label, amount)}\nWith water`
  expect(amountInNote(note)).toBe(amount)
  expect(noteWithAmount(note, amount, english)).toBe(note)
  expect(noteWithAmount(note, '5 ml', persian)).toBe(
    `Ends on 3 May\n${amountLine(persian, '5 ml')}\nWith water`,
  )
  expect(noteWithAmount(note, '', english)).toBe('Ends on 3 May\nWith water')
  expect(noteWithAmount(amountLine(label, amount), '', english)).toBe('')
})

it.each([
  ['Each time 2.5 ml (60 mg)', '2.5 ml (60 mg)'],
  ['هر بار نصف قرص', 'نصف قرص'],
  ['هر بار ۲٫۵ میلی‌لیتر', '۲٫۵ میلی‌لیتر'],
  ['Each time One spoon', 'One spoon'],
  ['Each time 1 1/2 tablets', '1 1/2 tablets'],
  ['هر بار ۲٬۵ میلی‌لیتر', '۲٬۵ میلی‌لیتر'],
  ['هر بار 2-3 قطره', '2-3 قطره'],
  ['Each time 2 hours after food', ''],
  ['Each time with 5 ml of water', ''],
  ['هر بار ۱ لیوان آب', ''],
  ['Give it slowly. Each time 5 ml', ''],
])('without marks, "%s" says the amount "%s"', (note, amount) => {
  expect(amountInNote(note)).toBe(amount)
  expect(partsOfNote(note).join('')).toBe(note)
  if (!amount) {
    expect(noteWithAmount(note, '', english)).toBe(note)
    expect(noteWithAmount(note, '5 ml', english)).toBe(`${amountLine(english, '5 ml')}\n${note}`)
  }
})

it('keeps what was written behind the amount', () => {
  const note = `${amountLine(english, '5 ml')} with water`
  expect(noteWithAmount(note, '6 ml', english)).toBe(`${amountLine(english, '6 ml')} with water`)
  expect(noteWithAmount(note, '', english)).toBe('with water')
})

it.each(['هر بار 2.5 ml (60 mg)', 'هر بار \u20682.5 ml (60 mg)', 'هر بار 2.5 ml (60 mg)\u2069'])(
  'shows and replaces an amount whose unseen marks are missing or were deleted: %j',
  (line) => {
    const note = `${line}\nبا آب`
    expect(markedNote(note)).toBe(`${amountLine(persian, '2.5 ml (60 mg)')}\nبا آب`)
    expect(noteWithAmount(note, '5 ml', persian)).toBe(`${amountLine(persian, '5 ml')}\nبا آب`)
  },
)
