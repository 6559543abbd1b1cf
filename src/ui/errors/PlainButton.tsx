import type { ButtonHTMLAttributes } from 'react'

const TONES = {
  brand: 'border-transparent bg-brand text-on-dark hover:bg-brand-hover',
  outline: 'border-input-border text-heading hover:bg-cream-warm',
}

interface PlainButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  tone?: keyof typeof TONES
}

/** A button that needs nothing else of the client, for the pages that show when something failed. */
export function PlainButton({ tone = 'outline', ...rest }: PlainButtonProps) {
  return (
    <button
      type="button"
      className={`inline-flex min-h-tap items-center justify-center gap-2 rounded-field border px-5 font-semibold leading-tight transition-colors duration-fast ${TONES[tone]}`}
      {...rest}
    />
  )
}
