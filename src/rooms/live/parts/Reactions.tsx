import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { liveTheme } from '../../rules/live-theme.ts'
import { REACTION_EMOJI, type Reactions } from './floaters.ts'

export function FloatingReactions({ store }: Pick<Reactions, 'store'>) {
  const { floaters } = useStore(store)
  return (
    <div
      aria-hidden="true"
      className="pointer-events-none absolute inset-0 overflow-hidden [contain:strict]"
    >
      {floaters.map(({ id, emoji, x }) => (
        <span
          key={id}
          className="qu-react-floater absolute bottom-2 -ms-4 text-hero"
          style={{ insetInlineStart: `${x}%` }}
        >
          {emoji}
        </span>
      ))}
    </div>
  )
}

export function EventReactionBar({ onReact }: { onReact(emoji: string): void }) {
  const { t } = useTranslation('rooms')
  return (
    <fieldset
      aria-label={t('liveV2.reactionsAria')}
      className={`flex gap-1 self-center rounded-pill border p-1 ${liveTheme.panel} ${liveTheme.hairline}`}
    >
      {REACTION_EMOJI.map((emoji) => (
        <button
          key={emoji}
          type="button"
          onClick={() => onReact(emoji)}
          className="size-tap touch-manipulation rounded-pill text-title transition duration-fast hover:bg-live-pill-hover active:scale-90"
        >
          {emoji}
        </button>
      ))}
    </fieldset>
  )
}
