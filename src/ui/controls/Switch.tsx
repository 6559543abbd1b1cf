import { Switch as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { thumbClass, trackClass } from './switch-classes.ts'

/** The toolkit's switch, which sends its value with a form. Elsewhere take `ToggleSwitch`. */
export function Switch({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="switch"
      {...rest}
      className={mergeClassNames(
        'qu-hit bg-input-border disabled:pointer-events-none disabled:opacity-45 data-[state=checked]:bg-teal',
        trackClass,
        className,
      )}
    >
      <Primitive.Thumb
        data-slot="switch-thumb"
        className={mergeClassNames(
          thumbClass,
          'data-[state=checked]:translate-x-[18px] rtl:data-[state=checked]:-translate-x-[18px]',
        )}
      />
    </Primitive.Root>
  )
}
