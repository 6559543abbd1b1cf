import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { InstallBanner } from '../prompts/InstallBanner.tsx'
import { NotificationOptInBanner } from '../prompts/NotificationOptInBanner.tsx'

const PLACE =
  'fixed inset-x-4 z-float wide:end-4 wide:start-auto wide:max-w-[24rem] wide:bottom-[calc(var(--qu-bottom-clearance)+1rem)]'

/** A composer can grow, and what the assistant asks first is high. */
const ABOVE_PAGE = 'bottom-[max(var(--qu-safe-bottom)+6rem,var(--qu-bottom-clearance)+1rem)]'
const ABOVE_NAVIGATION =
  'bottom-[max(var(--qu-safe-bottom)+9.5rem,var(--qu-bottom-clearance)+1rem)]'

/** Suggestions that float above whatever the page has at its foot. */
export function Banners({ aboveNavigation = false }: { aboveNavigation?: boolean }) {
  const place = `${PLACE} ${aboveNavigation ? ABOVE_NAVIGATION : ABOVE_PAGE}`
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
