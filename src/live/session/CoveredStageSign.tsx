import { Radio } from 'lucide-react'
import { useCallStore } from '#core/live/call-store.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { SignOverLock } from '#ui/status/SignOverLock.tsx'

/** Says what is being sent while the lock, or a ring, hides the stage. */
export function CoveredStageSign({ news }: { news: readonly unknown[] }) {
  const isLocked = useAppLockStore((store) => store.locked)
  const isRinging = useCallStore((store) => store.incoming !== null)
  return (isLocked || isRinging) && <SignOverLock icon={<Radio />} news={news} />
}
