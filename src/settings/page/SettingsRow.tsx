import type { ReactNode } from 'react'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'

interface SettingsRowProps {
  icon: ReactNode
  label: string
  value?: string
  /** The value is a number to dial: it keeps its order, and is never cut. */
  valueLtr?: boolean
  danger?: boolean
  /** Something here waits for the reader. */
  chip?: string
  onClick: () => void
}

export function SettingsRow(props: SettingsRowProps) {
  const { icon, label, value, valueLtr = false, danger = false, chip, onClick } = props
  const shownValue = valueLtr ? (
    <bdi dir="ltr">{value}</bdi>
  ) : (
    <span className="max-w-36 truncate">{value}</span>
  )
  return (
    <ListRow
      icon={icon}
      title={label}
      wrap
      tone={danger ? 'danger' : 'default'}
      chevron={!danger}
      trailing={
        (value || chip) && (
          <span className="flex items-center gap-2">
            {value && shownValue}
            {chip && <Badge tone="warning">{chip}</Badge>}
          </span>
        )
      }
      onClick={onClick}
    />
  )
}
