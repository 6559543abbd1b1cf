import { type ReactNode, useId } from 'react'
import { Eyebrow } from '#ui/text/StyledText.tsx'

export function Section({ title, children }: { title: string; children: ReactNode }) {
  const id = useId()
  return (
    <section aria-labelledby={id} className="flex flex-col gap-2">
      <Eyebrow as="h2" id={id} className="mx-2">
        {title}
      </Eyebrow>
      {children}
    </section>
  )
}
