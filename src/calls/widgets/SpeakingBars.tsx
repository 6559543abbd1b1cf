import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'
import '../call-texts.ts'

const SPEAKING_COLOUR = 'var(--qu-call-speaking)'
const SPEAKING_BAR_DELAYS = ['-0.42s', '0s', '-0.21s']
const SPEAKING_BAR_SIZES = {
  xs: { width: 1.5, height: 7, gap: 1.5 },
  sm: { width: 2, height: 10, gap: 2 },
  md: { width: 2.5, height: 14, gap: 2.5 },
}

interface SpeakingBarsProps {
  active: boolean
  size?: keyof typeof SPEAKING_BAR_SIZES
  color?: string
  className?: string
  label?: string
}

/** They keep their place while nobody speaks, so that nothing beside them moves. */
export function SpeakingBars({
  active,
  size = 'sm',
  color = SPEAKING_COLOUR,
  className,
  label,
}: SpeakingBarsProps) {
  const { t } = useTranslation('calls')
  const { width, height, gap } = SPEAKING_BAR_SIZES[size]
  return (
    <span
      role="img"
      aria-label={label ?? t('session.speaking')}
      aria-hidden={!active}
      style={{ gap }}
      className={mergeClassNames(
        'inline-flex flex-none items-center transition-opacity duration-base',
        !active && 'opacity-0',
        className,
      )}
    >
      {SPEAKING_BAR_DELAYS.map((animationDelay) => (
        <span
          key={animationDelay}
          style={{ width, height, animationDelay, background: color }}
          className={`rounded-pill ${active ? 'qu-speaking-bar' : 'scale-y-[0.35]'}`}
        />
      ))}
    </span>
  )
}
