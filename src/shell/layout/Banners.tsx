import { createPortal } from 'react-dom'
import { useLocation } from 'react-router'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { InstallBanner } from '../prompts/InstallBanner.tsx'
import { NotificationOptInBanner } from '../prompts/NotificationOptInBanner.tsx'

/** Pages that a chat fills. */
const CHAT_PATH = /^\/(?:$|(?:chat|room)\/)/

/** Beside an open keyboard, or on a phone that lies on its side, the page needs all the room. */
const ON_TALL_SCREENS = '[@media(max-height:32rem)]:hidden'

const IN_CORNER =
  'z-float wide:fixed wide:end-4 wide:start-auto wide:m-0 wide:max-w-[24rem] wide:bottom-[calc(var(--qu-bottom-clearance)+1rem)]'

/** Above the round button at the foot of the list of chats, and below the last of them. */
const OVER_LIST = 'sticky bottom-0 mx-1 mt-2'

/** Below the page, whose end stays within reach. */
const BELOW_PAGE = {
  overPage: 'mx-4 mb-[calc(var(--qu-safe-bottom)+1rem)] mt-2 flex-none',
  overNavigation: 'mx-4 mb-4 mt-2 flex-none',
}

/** What the assistant asks first is tall, and has to stay in view below. */
const IN_CHAT = 'mx-4 mb-2 [@media(max-height:36rem)]:hidden'

/**
 * Suggestions, to be put after the page: below it, or above what a chat has at its foot. They cover no
 * message: a chat gives them room of their own.
 */
export function Banners({ aboveNavigation = false }: { aboveNavigation?: boolean }) {
  const { pathname } = useLocation()
  const hasFooter = useShellStore((store) => store.pinnedFooters > 0)
  const chatPlace = useShellStore((store) => store.chatPlace)
  const listPlace = useShellStore((store) => store.listPlace)
  // A page with a footer asks something itself.
  if (hasFooter) return null
  if (chatPlace) return createPortal(<Suggestions place={IN_CHAT} />, chatPlace)
  const floating = `${ON_TALL_SCREENS} ${IN_CORNER}`
  if (listPlace && pathname === '/')
    return createPortal(<Suggestions place={`${floating} ${OVER_LIST}`} />, listPlace)
  // The chat is still on its way.
  if (CHAT_PATH.test(pathname)) return null
  const below = BELOW_PAGE[aboveNavigation ? 'overNavigation' : 'overPage']
  return <Suggestions place={`${floating} ${below}`} />
}

function Suggestions({ place }: { place: string }) {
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
