import { useState } from 'react'
import {
  findMentionQuery,
  insertMention,
  type MentionMember,
  type MentionQuery,
  mentionCandidates,
} from '../../message/text/mentions.ts'

const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 }

interface MentionPickerParts {
  members: readonly MentionMember[]
  text: string
  /** Puts the text into the field, with the caret in its place. */
  onInsert: (text: string, caret: number) => void
}

/** Whom the person may be calling by name while they type. */
export function useMentionPicker({ members, text, onInsert }: MentionPickerParts) {
  const [query, setQuery] = useState<MentionQuery | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [highlighted, setHighlighted] = useState(0)
  // The text may have been sent or replaced since.
  const isStanding = query !== null && text.startsWith(`@${query.query}`, query.start)
  const candidates = isOpen && isStanding ? mentionCandidates(members, query.query) : []

  function choose(member: MentionMember): void {
    if (!query) return
    setOpen(false)
    const inserted = insertMention(text, query, member, members)
    onInsert(inserted.text, inserted.caret)
  }

  return {
    candidates,
    highlighted,
    choose,
    close: () => setOpen(false),

    /** Looks for a mention at the caret. One that was chosen or closed opens nothing until it changes. */
    look(typed: string, caret: number): void {
      if (members.length === 0) return
      const found = findMentionQuery(typed, caret)
      if (found?.query === query?.query && found?.start === query?.start) return
      setQuery(found)
      setOpen(found !== null)
      setHighlighted(0)
    },

    /** Does what a key means for the list, and tells whether it meant anything. */
    takeKey(key: string): boolean {
      const chosen = candidates[highlighted]
      if (!chosen) return false
      const step = STEPS[key]
      if (step) setHighlighted((highlighted + step + candidates.length) % candidates.length)
      else if (key === 'Enter' || key === 'Tab') choose(chosen)
      else if (key === 'Escape') setOpen(false)
      else return false
      return true
    },
  }
}
