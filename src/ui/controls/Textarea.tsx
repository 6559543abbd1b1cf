import { type ComponentProps, useImperativeHandle, useLayoutEffect, useRef } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { compactFieldClass } from './field-classes.ts'
import { goOnWriting } from './go-on-writing.ts'

/** A field for several lines, as high as what is written in it. */
export function Textarea({ className, ref, onInput, ...rest }: ComponentProps<'textarea'>) {
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current as HTMLTextAreaElement, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new value may need another height.
  useLayoutEffect(() => fitHeight(field.current), [rest.value])
  return (
    <textarea
      data-slot="textarea"
      // With "auto", an empty field would turn its placeholder to the left.
      dir={rest.value ? 'auto' : undefined}
      onFocus={goOnWriting}
      {...rest}
      ref={field}
      onInput={(event) => {
        fitHeight(event.currentTarget)
        onInput?.(event)
      }}
      className={mergeClassNames(
        compactFieldClass,
        'min-h-16 resize-none py-2 leading-snug medium:leading-snug',
        className,
      )}
    />
  )
}

function fitHeight(field: HTMLTextAreaElement | null): void {
  if (!field) return
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`
}
