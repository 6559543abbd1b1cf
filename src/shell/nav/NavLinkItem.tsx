import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { mergeClassNames } from '#ui/class-names.ts'
import { Badge } from '#ui/controls/Badge.tsx'

interface NavLinkItemProps {
  to: string
  isActive: boolean
  label: string
  icon: ReactNode
  badge?: string
  /** Only the icon. */
  collapsed: boolean
}

export function NavLinkItem({ to, isActive, label, icon, badge, collapsed }: NavLinkItemProps) {
  return (
    <Link
      to={to}
      title={collapsed ? label : undefined}
      aria-label={collapsed ? label : undefined}
      aria-current={isActive ? 'page' : undefined}
      className={mergeClassNames(
        'flex h-tap flex-none items-center gap-3 rounded-field text-body font-medium text-text-secondary transition-colors duration-fast -outline-offset-2 hover:bg-cream-warm aria-[current=page]:bg-sage-tint aria-[current=page]:font-semibold aria-[current=page]:text-heading',
        collapsed ? 'w-tap justify-center self-center' : 'px-3',
      )}
    >
      <span className="grid w-6 flex-none place-items-center">{icon}</span>
      {!collapsed && <span className="min-w-0 flex-1 truncate">{label}</span>}
      {!collapsed && badge && <Badge tone="warning">{badge}</Badge>}
    </Link>
  )
}
