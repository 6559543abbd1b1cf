import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import '#skills/practitioner-texts.ts'

/**
 * The page around all that is no conversation. It scrolls by itself, so that it knows how far, and
 * does not follow a row that a new message moves to the top.
 */
export function AssistantFrame({ children, ...rest }: ComponentProps<'main'>) {
  return (
    <main {...rest} className="h-full overflow-y-auto [overflow-anchor:none]">
      <div className="mx-auto flex w-full max-w-[40rem] flex-col gap-3 px-gutter pb-10 pt-2">
        {children}
      </div>
    </main>
  )
}

export function ThreadRowsSkeleton({ rows }: { rows: number }) {
  const { t } = useTranslation('skills')
  return (
    <ListGroup variant="list" role="status" aria-busy="true" aria-label={t('growth.looking')}>
      {Array.from({ length: rows }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are all alike.
        <div key={index} className="flex items-center gap-3 px-4 py-3.5">
          <div className="qu-skeleton size-10 rounded-pill" />
          <div className="grid flex-1 gap-2.5">
            <div className="qu-skeleton h-3.5 w-1/3 rounded-tail" />
            <div className="qu-skeleton h-3 w-3/4 rounded-tail" />
          </div>
        </div>
      ))}
    </ListGroup>
  )
}
