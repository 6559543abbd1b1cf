import { type LucideIcon, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import '../texts.ts'

interface SuggestionProps {
  about: 'install' | 'notifications'
  Icon: LucideIcon
  /** The text of the button that accepts. */
  action: string
  busy?: boolean
  onAccept: () => void
  onDismiss: () => void
  className?: string
}

/** A card that floats above the page, and can be sent away. */
export function Suggestion({
  about,
  Icon,
  action,
  busy,
  onAccept,
  onDismiss,
  className,
}: SuggestionProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  return (
    <section
      aria-label={t(`shared.${about}.region`)}
      className={mergeClassNames(
        'flex gap-3 rounded-card border border-hairline bg-card p-4 shadow-float print:hidden',
        className,
      )}
    >
      <span
        aria-hidden="true"
        className="grid size-10 flex-none place-items-center rounded-sm bg-sage-tint text-sage-text"
      >
        <Icon size={20} />
      </span>
      <div className="flex max-h-[calc(var(--qu-viewport-h)*0.35)] min-w-0 flex-1 flex-col">
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls on a small screen, and holds no control. */}
        <div tabIndex={0} className="min-h-0 overflow-y-auto -outline-offset-2">
          <p className="font-semibold leading-snug text-heading">{t(`shared.${about}.title`)}</p>
          <p className="mt-0.5 text-small text-text-muted">{t(`shared.${about}.body`)}</p>
        </div>
        <div className="mt-3 flex flex-none flex-wrap gap-2">
          <AppButton variant="brand" size="sm" busy={busy} onClick={onAccept}>
            {action}
          </AppButton>
          <AppButton variant="text" size="sm" disabled={busy} onClick={onDismiss}>
            {common('actions.notNow')}
          </AppButton>
        </div>
      </div>
      <IconButton
        aria-label={t(`shared.${about}.dismiss`)}
        onClick={onDismiss}
        className="-me-2.5 -mt-2.5 text-text-muted"
      >
        <X aria-hidden="true" size={18} />
      </IconButton>
    </section>
  )
}
