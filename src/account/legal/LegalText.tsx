import { LegalLink } from './LegalLink.tsx'
import type { LegalDoc, LegalViewer } from './legal-route.ts'

/** Splits a text into threes: plain words, the name of a tag, the words in that tag. */
const TAGS = /<(terms|privacy)>(.*?)<\/\1>/

/** A text whose tagged words lead to the terms and to the privacy policy. */
export function LegalText({ text, viewer }: { text: string; viewer: LegalViewer }) {
  return text.split(TAGS).map((piece, index, pieces) => {
    if (index % 3 === 0) return piece
    if (index % 3 === 2) return null
    return (
      <LegalLink key={piece} doc={piece as LegalDoc} viewer={viewer}>
        {pieces[index + 1]}
      </LegalLink>
    )
  })
}
