import {
  Building2,
  CalendarDays,
  DoorOpen,
  LifeBuoy,
  Link2,
  ListChecks,
  type LucideProps,
  Menu,
  MessageCircle,
  Settings,
  Sun,
  UsersRound,
} from 'lucide-react'
import type { ComponentType } from 'react'
import type { NavIconRole } from '#core/navigation/tabs.ts'
import { JourneyIcon } from './JourneyIcon.tsx'

type IconProps = Omit<LucideProps, 'ref'>

const GLYPHS: Record<NavIconRole, ComponentType<IconProps>> = {
  centres: Building2,
  chat: MessageCircle,
  connect: Link2,
  journey: JourneyIcon,
  more: Menu,
  people: UsersRound,
  planner: CalendarDays,
  rooms: DoorOpen,
  settings: Settings,
  support: LifeBuoy,
  tasks: ListChecks,
  today: Sun,
}

/** The glyph of a place in the app. Its name stands beside it. */
export function NavIcon({ role, ...rest }: { role: NavIconRole } & Omit<IconProps, 'role'>) {
  const Glyph = GLYPHS[role]
  return <Glyph aria-hidden="true" {...rest} />
}
