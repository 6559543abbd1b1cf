import { useLocation } from 'react-router'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { InstallBanner } from '../prompts/InstallBanner.tsx'
import { NotificationOptInBanner } from '../prompts/NotificationOptInBanner.tsx'

const PLACE =
  'fixed inset-x-4 z-float wide:end-4 wide:start-auto wide:max-w-[24rem] wide:bottom-[calc(var(--qu-bottom-clearance)+1rem)]'

/** Without the navigation below the page, and with it. */
const AT_FOOT = [
  'bottom-[max(var(--qu-safe-bottom)+1rem,var(--qu-bottom-clearance)+1rem)]',
  'bottom-[max(var(--qu-safe-bottom)+5rem,var(--qu-bottom-clearance)+1rem)]',
]
/** A round button or a composer stands there. What the assistant asks first is higher still. */
const ABOVE_BUTTONS = [
  'bottom-[max(var(--qu-safe-bottom)+6rem,var(--qu-bottom-clearance)+1rem)]',
  'bottom-[max(var(--qu-safe-bottom)+9.5rem,var(--qu-bottom-clearance)+1rem)]',
]

/** Suggestions that float above whatever the page has at its foot. */
export function Banners({ aboveNavigation = false }: { aboveNavigation?: boolean }) {
  const { pathname } = useLocation()
  const hasFooter = useShellStore((store) => store.pinnedFooters > 0)
  // A page with a footer asks something itself, and its buttons may be as high as a suggestion.
  if (hasFooter) return null
  const heights = pathname === '/' ? ABOVE_BUTTONS : AT_FOOT
  const place = `${PLACE} ${heights[aboveNavigation ? 1 : 0]}`
  return (
    <>
      <SilentBoundary>
        <InstallBanner className={place} />
      </SilentBoundary>
      <SilentBoundary>
        <NotificationOptInBanner className={place} />
      </SilentBoundary>
    </>
  )
}
