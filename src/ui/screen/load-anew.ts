import i18next from 'i18next'
import { isIos, isNativeShell } from '#core/config/platform.ts'
import { loadNewestBuild } from '#core/page/build-freshness.ts'
import { isPageHeld } from '#core/page/hold-page.ts'
import { toast } from '../toast.ts'

/** What a button does that loads the page anew. While something is unfinished, a toast keeps its button. */
export function loadAnew(
  event: Pick<Event, 'preventDefault'>,
  load: () => unknown = loadNewestBuild,
): void {
  const isHeld = isPageHeld()
  if (isHeld) event.preventDefault()
  // Other browsers ask before they take unsent text or a call away.
  if (isHeld && (isIos() || isNativeShell()))
    toast(i18next.t('build.updateWaits'), { id: 'update-waits' })
  else void load()
}
