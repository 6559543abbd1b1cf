/*
 * Draws the close button of a panel, which closes through the Radix root around it. It sets no
 * offsets, so the caller's `className` has to say which corner.
 */
import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '../class-names.ts'

/** The X in a corner of a panel. */
export function OverlayClose({ className, ...rest }: ComponentProps<'button'>) {
  const { t } = useTranslation()
  // The icon is hidden from screen readers, so the translated text is the button's name.
  return (
    <Dialog.Close
      {...rest}
      className={mergeClassNames(
        'absolute z-bar grid size-tap place-items-center rounded-field text-text-muted transition-colors duration-fast hover:bg-cream-warm disabled:pointer-events-none disabled:opacity-45',
        className,
      )}
    >
      <X aria-hidden="true" size={22} />
      <span className="sr-only">{t('actions.close')}</span>
    </Dialog.Close>
  )
}
