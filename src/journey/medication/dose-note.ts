import { isolated } from '#lib/direction-overrides.ts'

/** The beginning of the line with the amount, in whichever language the family was reading. */
const LABEL = '^(?:Each time|هر بار) '
/** An amount between direction marks. Nobody sees them: whoever corrects it by hand may delete one. */
const MARKED = new RegExp(`${LABEL}\\u2068([^\\u2069\\n]*)\\u2069?`, 'm')

/** A line without marks may be somebody's own sentence, so only a plain amount counts. */
const NUMBER =
  '(?:[\\d۰-۹٠-٩½¼¾][\\d۰-۹٠-٩½¼¾.,/٫٬–-]*(?: [\\d۰-۹٠-٩]/[\\d۰-۹٠-٩])?|(?:a )?quarter|half(?: an?)?|one|two|three|نصف|نیم|ربع|یک|دو|سه)'
const UNIT =
  '(?:ml|mg|cc|drops?|tablets?|pills?|capsules?|(?:tea)?spoons?|puffs?|sachets?|میلی.?لیتر|میلی.?گرم|سی.?سی|قطره|قرص|کپسول|قاشق|پاف|ساشه)'
const PLAIN = new RegExp(`${LABEL}(${NUMBER} ?${UNIT}?(?: ?\\([^)\\n]*\\))?)\\u2069?$`, 'im')

/**
 * The service has no place for an amount without times, so the note keeps it. The marks tell it from
 * what people write, and let "2.5 ml (60 mg)" read in its own direction in a Persian line.
 */
export const amountLine = (label: string, amount: string) => `${label} ${isolated(amount)}`

const findLine = (note: string) => MARKED.exec(note) ?? PLAIN.exec(note)

export const amountInNote = (note: string) => findLine(note)?.[1] ?? ''

export const withoutAmount = (note: string) => noteWithAmount(note, '', '')

/** The note around the amount, for drawing it in its own direction, which needs no marks. */
export function partsOfNote(note: string): [before: string, amount: string, after: string] {
  const line = findLine(note)
  const amount = line?.[1] ?? ''
  if (!line || !amount) return [note, '', '']
  const start = line.index + line[0].indexOf(amount)
  const before = note.slice(0, start).replace(/\u2068$/, '')
  return [before, amount, note.slice(start + amount.length).replace(/^\u2069/, '')]
}

/** The note for a text field, which shows the amount in its own direction only between its marks. */
export function markedNote(note: string): string {
  const [before, amount, after] = partsOfNote(note)
  return amount ? before + isolated(amount) + after : note
}

/** The same note with this amount, or with none. What people wrote stays as it is. */
export function noteWithAmount(note: string, amount: string, label: string): string {
  const line = findLine(note)
  if (!line) return amount ? [amountLine(label, amount), note].filter(Boolean).join('\n') : note
  if (line[1] === amount) return note
  const before = note.slice(0, line.index)
  const after = note.slice(line.index + line[0].length)
  if (amount) return before + amountLine(label, amount) + after
  return (before + after.replace(/^[\n ]/, '')).trimEnd()
}
