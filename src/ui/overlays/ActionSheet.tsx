import type { ReactNode } from 'react'
import { ListGroup } from '../lists/ListGroup.tsx'
import { ListRow } from '../lists/ListRow.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from './Sheet.tsx'

export interface ActionOption {
  key: string
  icon?: ReactNode
  title: ReactNode
  caption?: ReactNode
  trailing?: ReactNode
  tone?: 'default' | 'danger'
  disabled?: boolean
  /** On unless the option is dangerous. */
  chevron?: boolean
  onSelect: () => void
}

interface ActionSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: ReactNode
  description?: ReactNode
  options: readonly ActionOption[]
}

/** Offers a few things to do. */
export function ActionSheet({ open, onOpenChange, title, description, options }: ActionSheetProps) {
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" hideClose className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{title}</SheetTitle>
        {description && <SheetDescription className="pb-4">{description}</SheetDescription>}
        <ListGroup variant="list" className="flex-none">
          {options.map(({ key, chevron, tone = 'default', onSelect, ...row }) => (
            <ListRow
              key={key}
              {...row}
              tone={tone}
              wrap
              chevron={chevron ?? tone !== 'danger'}
              onClick={() => {
                // First, so that an option may open a sheet of its own.
                onOpenChange(false)
                onSelect()
              }}
            />
          ))}
        </ListGroup>
      </SheetContent>
    </Sheet>
  )
}
