import { linesOf } from '../text-lines.ts'

/**
 * The assistant names an action that waits for a yes or no by a code in its message. The chat's
 * buttons refer to it; people never see it.
 */
const CODE = String.raw`\bACT-[A-Z0-9]{6}\b`

export const ACTION_TOKEN_PATTERN = new RegExp(CODE)

const CODE_ALONE = new RegExp(String.raw`^\s*${CODE}\s*$`)

/**
 * Codes in a row, the blanks around them and the character before. Without that character the
 * search would start again at every blank, and a long run of blanks would stop the page.
 */
const CODES_IN_LINE = new RegExp(String.raw`(^|[\S\n])(?:[^\S\n]*${CODE})+[^\S\n]*`, 'g')

const CUT_CODE = /\bACT-[A-Z0-9]{0,6}$/

export interface StripOptions {
  /** The service may have cut the text short, in the middle of a marker too. */
  truncated?: boolean
}

/** The text of a notification without its codes; the service may always have cut it. */
export const hideActionCode = (text: string) => stripActionTokens(text, { truncated: true })

export function stripActionTokens(text: string, { truncated = false }: StripOptions = {}): string {
  const isCut = truncated && CUT_CODE.test(text)
  if (!isCut && !ACTION_TOKEN_PATTERN.test(text)) return text

  const shown = linesOf(text)
    .filter((line) => !CODE_ALONE.test(line))
    .join('')
    .replace(CODES_IN_LINE, (codes: string, before: string, start: number, whole: string) => {
      const after = whole[start + codes.length] ?? '\n'
      const separates = before !== '' && before !== '\n' && after !== '\n'
      return separates ? `${before} ` : before
    })
  return (isCut ? shown.replace(CUT_CODE, '') : shown).trim()
}
