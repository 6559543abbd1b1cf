import { untilDirectionOverride, withoutDirectionOverrides } from '#lib/direction-overrides.ts'

export interface LinkPiece {
  type: 'text' | 'link'
  value: string
}

const ADDRESS = /https?:\/\/[^\s<>"'«»]*/gi
const MAY_STAND_BEFORE = /[\s([{«\u200b-\u200f]/
/** Belongs to the sentence around an address, as do the unseen marks of a copied text. */
const SENTENCE_MARK = /[.,;:!?…\]}»"'،؛؟\p{Cf}]/u
/** "https://" alone. */
const LONGEST_EMPTY_ADDRESS = 8

function countOf(text: string, character: string): number {
  let count = 0
  for (const each of text) if (each === character) count += 1
  return count
}

/** An address without the marks that end the sentence, and the parentheses that were opened before it. */
function trimmedAddress(match: string): string {
  let surplus = countOf(match, ')') - countOf(match, '(')
  let end = match.length
  while (end > 0) {
    const last = match.charAt(end - 1)
    if (last === ')' && surplus > 0) surplus -= 1
    else if (!SENTENCE_MARK.test(last)) break
    end -= 1
  }
  return match.slice(0, end)
}

/** A text in pieces, with the web addresses in it as links. */
export function linkifyText(text: string): LinkPiece[] {
  const pieces: LinkPiece[] = []
  let done = 0
  for (const { 0: match, index } of text.matchAll(ADDRESS)) {
    if (index > 0 && !MAY_STAND_BEFORE.test(text.charAt(index - 1))) continue
    const address = trimmedAddress(untilDirectionOverride(match))
    if (address.length <= LONGEST_EMPTY_ADDRESS) continue
    // A link is isolated, but browsers give that up behind some sixty overrides.
    const before = withoutDirectionOverrides(text.slice(done, index))
    if (before) pieces.push({ type: 'text', value: before })
    pieces.push({ type: 'link', value: address })
    done = index + address.length
  }
  if (done < text.length || pieces.length === 0) {
    pieces.push({ type: 'text', value: text.slice(done) })
  }
  return pieces
}
