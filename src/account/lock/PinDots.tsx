import { PIN_LENGTH } from '#core/lock/pin.ts'

interface PinDotsProps {
  filled: number
  label: string
}

/** How much of a PIN has been entered, and nothing of what. */
export function PinDots({ filled, label }: PinDotsProps) {
  return (
    <div role="img" aria-label={label} dir="ltr" className="flex justify-center gap-4">
      {Array.from({ length: PIN_LENGTH }, (_, index) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: the dots are all alike.
          key={index}
          data-filled={index < filled}
          className="size-4 rounded-pill border-[1.5px] border-input-border transition-colors duration-fast data-[filled=true]:border-brand data-[filled=true]:bg-brand"
        />
      ))}
    </div>
  )
}
