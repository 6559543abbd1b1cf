import type { ComponentProps } from 'react'
import { bringIntoView } from '../screen/bring-into-view.ts'
import { Notice } from './Notice.tsx'

/** Why what was pressed has not worked. Without words it draws nothing. */
export function ProblemNotice({ children, ...rest }: ComponentProps<typeof Notice>) {
  return (
    children && (
      <Notice ref={bringIntoView} tone="error" role="alert" {...rest}>
        {children}
      </Notice>
    )
  )
}
