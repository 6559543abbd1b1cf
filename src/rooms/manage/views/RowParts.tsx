import type { ComponentProps, MouseEventHandler, ReactNode } from 'react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { RowsInSight } from '#ui/lists/RowsInSight.tsx'
import { Loaded } from '../Loaded.tsx'
import { EmptyText } from '../RoomManageUiParts.tsx'

interface RowsProps<Entry> {
  read: ComponentProps<typeof Loaded<Entry[]>>['read']
  lines?: number
  empty: string
  children: (entry: Entry, index: number) => ReactNode
}

/** A list of the console, in whatever state its read is. */
export function Rows<Entry>({ read, lines = 2, empty, children }: RowsProps<Entry>) {
  return (
    <Loaded read={read} lines={lines}>
      {(entries) =>
        entries.length === 0 ? (
          <EmptyText>{empty}</EmptyText>
        ) : (
          <ListGroup>
            <RowsInSight rows={entries} rowPx={72}>
              {children}
            </RowsInSight>
          </ListGroup>
        )
      }
    </Loaded>
  )
}

interface RowButtonProps {
  /** Tells the button from those of the other rows, for whoever cannot see which row it is in. */
  about: string
  disabled?: boolean
  onClick: MouseEventHandler
  children: string
}

export function RowButton({ about, children, ...button }: RowButtonProps) {
  return (
    <AppButton {...button} size="sm" className="rounded-pill" aria-label={`${children}: ${about}`}>
      {children}
    </AppButton>
  )
}
