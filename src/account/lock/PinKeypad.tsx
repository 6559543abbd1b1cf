import { Delete } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import { PIN_KEYPAD_KEYS } from '#core/lock/pin.ts'
import { focusedTextField } from '#core/navigation/back-stack.ts'
import en from '#i18n/settings/lock.en.ts'
import fa from '#i18n/settings/lock.fa.ts'
import { normalizeDigits } from '#lib/digits.ts'
import { useLatest } from '#ui/use-latest.ts'

addTexts('settings', { en, fa })

interface PinKeypadProps {
  onDigit: (digit: string) => void
  onDelete: () => void
  disabled?: boolean
}

const KEY_LOOK =
  'grid h-14 place-items-center rounded-field text-title font-semibold text-heading transition-colors duration-fast hover:bg-cream-warm active:bg-sage-tint disabled:pointer-events-none disabled:opacity-45'

/** Ten digits to tap; those of a real keyboard count as well. */
export function PinKeypad({ onDigit, onDelete, disabled = false }: PinKeypadProps) {
  const { t } = useTranslation('settings')
  const keypad = useRef<HTMLFieldSetElement>(null)
  const latest = useLatest({ onDigit, onDelete })

  // The keypad listens while disabled too: else it would miss what is typed as soon as the keys are back.
  useEffect(() => {
    const type = (event: KeyboardEvent) => {
      // The lock may lie above another keypad, which is out of reach then.
      const isOutOfReach = keypad.current?.closest('[inert], :disabled') !== null
      if (isOutOfReach || focusedTextField(document)) return
      if (event.ctrlKey || event.metaKey || event.altKey) return
      const digit = normalizeDigits(event.key)
      if (/^\d$/.test(digit)) latest.current.onDigit(digit)
      else if (event.key === 'Backspace' || event.key === 'Delete') latest.current.onDelete()
      else return
      event.preventDefault()
    }
    document.addEventListener('keydown', type)
    return () => document.removeEventListener('keydown', type)
  }, [latest])

  return (
    <fieldset
      ref={keypad}
      dir="ltr"
      disabled={disabled}
      aria-label={t('p8b.keypadLabel')}
      className="grid w-full max-w-[18rem] grid-cols-3 gap-2"
    >
      {PIN_KEYPAD_KEYS.map((key) => {
        if (!key) return <span key="empty" />
        if (key === 'del') {
          return (
            <button
              key={key}
              type="button"
              aria-label={t('p8b.keyDelete')}
              onClick={onDelete}
              className={KEY_LOOK}
            >
              <Delete aria-hidden="true" size={24} />
            </button>
          )
        }
        return (
          <button key={key} type="button" onClick={() => onDigit(key)} className={KEY_LOOK}>
            {key}
          </button>
        )
      })}
    </fieldset>
  )
}
