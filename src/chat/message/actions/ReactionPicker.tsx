/*
 * Draws a row of reaction buttons and, unless quickOnly is set, one more button that unfolds a
 * grid with further reactions. A reaction is handled by its number throughout: ownCodes tells
 * which buttons are pressed, onPick hands the number back, and the emoji is looked up just for
 * showing and for the label. The picker's own state is whether the grid is open, so a pick looks
 * pressed once the parent passes new ownCodes.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { REACTION_EMOJIS, reactionEmojiAt } from '#realtime/messages/reactions.ts'

/**
 * Keep this an unbroken run from 0. MORE skips as many keys as there are entries here, so seven
 * entries make it begin with the eighth key; a gap would leave one reaction out and show another
 * twice.
 */
const QUICK = [0, 1, 2, 3, 4, 5, 6]
/** The only reactions of a chat that offers few and kind ones. */
const SHORT_SET = [1, 2, 3, 4, 5, 12, 8]
const MORE = [...REACTION_EMOJIS.keys()].slice(QUICK.length)

interface ReactionPickerProps {
  ownCodes: ReadonlySet<number>
  /**
   * Swaps QUICK for SHORT_SET and leaves out the button that unfolds the grid.
   */
  quickOnly: boolean
  onPick: (code: number) => void
}

export function ReactionPicker({ ownCodes, quickOnly, onPick }: ReactionPickerProps) {
  const { t } = useTranslation('chat')
  const [isOpen, setOpen] = useState(false)
  // Shared by the row and the grid, which differ in size alone. The pressed colours hang on
  // aria-pressed, so removing that attribute would also remove the look.
  const choice = (code: number, size: string) => (
    <button
      key={code}
      type="button"
      aria-label={t('actions.reactWith', { emoji: reactionEmojiAt(code) })}
      aria-pressed={ownCodes.has(code)}
      onClick={() => onPick(code)}
      className={`grid place-items-center rounded-pill leading-none transition-colors duration-fast hover:bg-cream-warm aria-pressed:bg-sage-tint aria-pressed:shadow-[inset_0_0_0_1px_var(--qu-sage)] ${size}`}
    >
      {reactionEmojiAt(code)}
    </button>
  )
  return (
    <div className="mb-3 flex-none">
      <div className="flex justify-between">
        {(quickOnly ? SHORT_SET : QUICK).map((code) =>
          choice(code, 'h-tap min-w-0 max-w-tap flex-1 text-title'),
        )}
        {!quickOnly && (
          <button
            type="button"
            aria-label={t('actions.moreReactions')}
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
            className="grid h-tap min-w-0 max-w-tap flex-1 place-items-center rounded-pill bg-cream-warm text-text-secondary"
          >
            <ChevronDown
              aria-hidden="true"
              size={20}
              className={`transition-transform duration-base ${isOpen ? 'rotate-180' : ''}`}
            />
          </button>
        )}
      </div>
      {isOpen && (
        <div className="mt-2 grid grid-cols-8 justify-items-center gap-y-1 border-t border-hairline pt-2">
          {MORE.map((code) => choice(code, 'h-tap w-full max-w-tap text-display'))}
        </div>
      )}
    </div>
  )
}
