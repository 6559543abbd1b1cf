import { memo, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { useTextDirection } from '#core/language/use-text-direction.ts'
import { liveTheme } from '../../rules/live-theme.ts'
import { type Floater, MAX_FLOATERS, REACTION_EMOJI, type Reactions } from './floaters.ts'

const PLACES = Array.from({ length: MAX_FLOATERS }, (_, place) => place)

/** The same few elements float again and again: a new one for each reaction costs a cheap phone its frames. */
export const FloatingReactions = memo(function FloatingReactions({
  store,
}: Pick<Reactions, 'store'>) {
  const { floaters } = useStore(store)
  const sign = useTextDirection() === 'rtl' ? -1 : 1
  return (
    <div
      aria-hidden="true"
      className="pointer-events-none absolute inset-0 overflow-hidden [contain:strict]"
    >
      {PLACES.map((place) => (
        <Place
          key={place}
          sign={sign}
          floater={floaters.find(({ id }) => id % MAX_FLOATERS === place)}
        />
      ))}
    </div>
  )
})

const Place = memo(function Place({ floater, sign }: { floater?: Floater; sign: number }) {
  const element = useRef<HTMLSpanElement>(null)
  const flight = useRef<Animation>(undefined)
  useLayoutEffect(() => {
    // There is no animation where reduced motion is asked for.
    flight.current ??= element.current?.getAnimations()[0]
    if (!flight.current) return
    if (!floater) return flight.current.finish()
    flight.current.currentTime = 0
    flight.current.play()
  }, [floater])
  return (
    <div
      className="absolute inset-x-0 bottom-2 h-12 will-change-transform"
      style={{ transform: `translateX(${sign * (floater?.x ?? 0)}%)` }}
    >
      <span
        ref={element}
        className="qu-react-floater -ms-6 block size-12 text-center text-hero will-change-transform [contain:strict]"
      >
        {floater?.emoji}
      </span>
    </div>
  )
})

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
