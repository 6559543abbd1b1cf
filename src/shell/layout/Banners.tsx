import { useLocation } from 'react-router'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { InstallBanner } from '../prompts/InstallBanner.tsx'
import { NotificationOptInBanner } from '../prompts/NotificationOptInBanner.tsx'

/** Pages with a composer or a round button at their foot, and with a view that fills the rest. */
const CHAT_PATH = /^\/(?:$|(?:chat|room)\/)/

/** Beside an open keyboard, or on a phone that lies on its side, the page needs all the room. */
const ON_TALL_SCREENS = '[@media(max-height:32rem)]:hidden'

const IN_CORNER =
  'z-float wide:fixed wide:end-4 wide:start-auto wide:m-0 wide:max-w-[24rem] wide:bottom-[calc(var(--qu-bottom-clearance)+1rem)]'

/** High above the foot of a chat: a composer can grow, and what the assistant asks first is tall. */
const FLOATING = {
  overPage:
    'fixed inset-x-4 bottom-[max(var(--qu-safe-bottom)+96px,var(--qu-bottom-clearance)+1rem)]',
  overNavigation:
    'fixed inset-x-4 bottom-[max(var(--qu-safe-bottom)+152px,var(--qu-bottom-clearance)+1rem)]',
}

/** Below the page, whose end stays within reach. */
const BELOW_PAGE = {
  overPage: 'mx-4 mb-[calc(var(--qu-safe-bottom)+1rem)] mt-2 flex-none',
  overNavigation: 'mx-4 mb-4 mt-2 flex-none',
}

/** Suggestions, to be put after the page: below it, or floating above what a chat has at its foot. */
export function Banners({ aboveNavigation = false }: { aboveNavigation?: boolean }) {
  const { pathname } = useLocation()
  const hasFooter = useShellStore((store) => store.pinnedFooters > 0)
  // A page with a footer asks something itself.
  if (hasFooter) return null
  const places = CHAT_PATH.test(pathname) ? FLOATING : BELOW_PAGE
  const place = `${ON_TALL_SCREENS} ${IN_CORNER} ${places[aboveNavigation ? 'overNavigation' : 'overPage']}`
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
