import { type ComponentProps, useState } from 'react'

/**
 * What the buttons of the kit are made of. One that is disabled by its own press keeps the focus until the
 * person goes on: a keyboard would begin again at the top of the page.
 */
export function SteadyButton({
  disabled,
  onFocus,
  onBlur,
  onClick,
  className,
  ...rest
}: ComponentProps<'button'>) {
  const [hasFocus, setFocus] = useState(false)
  const isHeld = disabled && hasFocus
  return (
    <button
      type="button"
      {...rest}
      disabled={disabled && !hasFocus}
      aria-disabled={isHeld || rest['aria-disabled']}
      onFocus={(event) => {
        setFocus(true)
        onFocus?.(event)
      }}
      onBlur={(event) => {
        setFocus(false)
        onBlur?.(event)
      }}
      onClick={(event) => (isHeld ? event.preventDefault() : onClick?.(event))}
      className={isHeld ? `${className} pointer-events-none opacity-45` : className}
    />
  )
}
