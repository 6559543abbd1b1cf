import { type ReactNode, useId } from 'react'
import { Eyebrow } from '../text/StyledText.tsx'

/** A part of a screen that is called by its heading. */
export function Section({ title, children }: { title: string; children: ReactNode }) {
  const id = useId()
  return (
    <section aria-labelledby={id} className="flex flex-col gap-2 [overflow-wrap:anywhere]">
      <Eyebrow as="h2" id={id} className="mx-2">
        {title}
      </Eyebrow>
      {children}
    </section>
  )
}
