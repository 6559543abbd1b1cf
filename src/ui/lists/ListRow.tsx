import { ChevronRight } from 'lucide-react'
import type { HTMLAttributes, ReactNode } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { SteadyButton } from '../controls/SteadyButton.tsx'

const TILE_TONES = {
  sage: 'bg-sage-tint text-sage-text',
  cream: 'bg-cream-warm text-text-muted',
  info: 'bg-info-tint text-info-text',
  success: 'bg-success-tint text-success-text',
  honey: 'bg-honey-tint text-honey-deep',
  error: 'bg-error-tint text-error-text',
}

type RowTileTone = keyof typeof TILE_TONES

interface RowTileProps {
  tone?: RowTileTone
  className?: string
  children: ReactNode
}

/** An icon on a tinted square. The text beside it says what it means. */
export function RowTile({ tone = 'sage', className, children }: RowTileProps) {
  return (
    <span
      aria-hidden="true"
      className={mergeClassNames(
        'grid size-10 flex-none place-items-center rounded-sm [&_svg]:size-5',
        TILE_TONES[tone],
        className,
      )}
    >
      {children}
    </span>
  )
}

interface ListRowProps extends Omit<HTMLAttributes<HTMLElement>, 'title'> {
  /** An icon, drawn in a tile. */
  icon?: ReactNode
  tileTone?: RowTileTone
  /** An avatar, or another round thing, drawn without a tile. */
  leading?: ReactNode
  title: ReactNode
  caption?: ReactNode
  trailing?: ReactNode
  disabled?: boolean
  /** Long texts take more lines; else they are cut. */
  wrap?: boolean
  /** Off for rows that do something here instead of leading on. */
  chevron?: boolean
  tone?: 'default' | 'danger'
}

/** With `onClick` the whole row is a button. */
export function ListRow({
  icon,
  tileTone,
  leading,
  title,
  caption,
  trailing,
  disabled,
  wrap = false,
  chevron = true,
  tone = 'default',
  onClick,
  className,
  ...rest
}: ListRowProps) {
  const isDanger = tone === 'danger'
  const lines = wrap ? '[overflow-wrap:anywhere]' : 'qu-cut'
  const look = 'flex min-h-[60px] w-full items-center gap-3 px-4 py-[9px] text-start text-body'
  const content = (
    <>
      {leading && (
        <span aria-hidden="true" className="flex-none rounded-pill">
          {leading}
        </span>
      )}
      {icon && <RowTile tone={tileTone ?? (isDanger ? 'error' : 'sage')}>{icon}</RowTile>}
      <span className="qu-beside min-w-0 flex-1">
        <span>
          <span
            className={`block font-medium leading-tight ${lines} ${isDanger ? 'text-error-text' : ''}`}
          >
            {title}
          </span>
          {caption && (
            <span className={`block text-small text-text-muted ${lines}`}>{caption}</span>
          )}
        </span>
        {trailing && (
          <span className="max-w-full flex-none text-small text-text-muted">{trailing}</span>
        )}
      </span>
      {onClick && chevron && (
        <ChevronRight
          aria-hidden="true"
          size={18}
          className="-me-1 flex-none text-text-faint rtl:-scale-x-100"
        />
      )}
    </>
  )
  if (!onClick) {
    return (
      <div {...rest} className={mergeClassNames(look, className)}>
        {content}
      </div>
    )
  }
  return (
    <SteadyButton
      {...rest}
      disabled={disabled}
      onClick={onClick}
      className={mergeClassNames(
        look,
        'transition-colors duration-fast -outline-offset-2 hover:bg-page disabled:pointer-events-none disabled:opacity-50 group-data-[variant=list]/rows:active:bg-cream-warm',
        className,
      )}
    >
      {content}
    </SteadyButton>
  )
}
