import type { ComponentProps } from 'react'

export function BarButton({ className = '', ...rest }: ComponentProps<'button'>) {
  return (
    <button
      type="button"
      {...rest}
      className={`grid size-tap flex-none place-items-center rounded-field text-heading transition-colors duration-fast hover:bg-cream-warm ${className}`}
    />
  )
}
