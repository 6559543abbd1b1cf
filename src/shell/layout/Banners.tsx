import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { InstallBanner } from '../prompts/InstallBanner.tsx'

const PLACE =
  'fixed inset-x-4 z-float wide:bottom-4 wide:end-4 wide:start-auto wide:max-w-[24rem] bottom-[calc(var(--qu-safe-bottom)+6rem)]'

/** Suggestions that float above whatever the page has at its foot. */
export function Banners({ aboveNavigation = false }: { aboveNavigation?: boolean }) {
  return (
    <SilentBoundary>
      <InstallBanner
        className={`${PLACE} ${aboveNavigation ? 'bottom-[calc(var(--qu-safe-bottom)+9.5rem)]' : ''}`}
      />
    </SilentBoundary>
  )
}
