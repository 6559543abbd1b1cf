import type { ComponentProps } from 'react'
import { bringIntoView } from '../screen/bring-into-view.ts'
import { Notice } from './Notice.tsx'

interface ProblemNoticeProps extends ComponentProps<typeof Notice> {
  /** Nobody can tell yet whether it has failed, so the notice does not look like a failure. */
  isUnsure?: boolean
}

/** Why what was pressed has not worked. Without words it draws nothing. */
export function ProblemNotice({ isUnsure, children, ...rest }: ProblemNoticeProps) {
  return (
    children && (
      <Notice ref={bringIntoView} tone={isUnsure ? 'warning' : 'error'} role="alert" {...rest}>
        {children}
      </Notice>
    )
  )
}
