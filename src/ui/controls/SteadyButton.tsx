import { type ComponentProps, useState } from 'react'

interface SteadyButtonProps extends ComponentProps<'button'> {
  /** What its press has started still runs. It can be reached all the while. */
  busy?: boolean
}

/**
 * What the buttons of the kit are made of. One that is disabled by its own press keeps the focus until the
 * person goes on: a keyboard would begin again at the top of the page.
 */
export function SteadyButton({
  busy = false,
  disabled,
  onFocus,
  onBlur,
  onClick,
  className,
  ...rest
}: SteadyButtonProps) {
  const [hasFocus, setFocus] = useState(false)
  const isHeld = busy || (disabled && hasFocus)
  return (
    <button
      type="button"
      {...rest}
      disabled={disabled && !isHeld}
      aria-disabled={isHeld || rest['aria-disabled']}
      onFocus={(event) => {
        setFocus(true)
        onFocus?.(event)
      }}
      onBlur={(event) => {
        // Whoever looks at another window finds it again where it was.
        setFocus(document.activeElement === event.currentTarget)
        onBlur?.(event)
      }}
      onClick={(event) => (isHeld ? event.preventDefault() : onClick?.(event))}
      className={
        isHeld
          ? `${className} pointer-events-none ${busy ? 'opacity-75' : 'opacity-45'}`
          : className
      }
    />
  )
}
