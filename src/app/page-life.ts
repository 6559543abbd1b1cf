import i18next from 'i18next'
import { isNativeShell } from '#core/config/platform.ts'
import { selfUpdates } from '#core/config/profile.ts'
import { watchTimeAway } from '#core/lock/in-sight.ts'
import { registerWorker } from '#core/notifications/web-push.ts'
import { runningBundleName, thisPage, watchForNewBuild } from '#core/page/build-freshness.ts'
import { onTouch, pageSound } from '#core/page/sound.ts'
import { onAccountGone, session } from '#core/session/page-session.ts'
import { startInstallTracking } from '#shell/prompts/install-tracking.ts'
import { ignoreStrayPresses } from '#ui/overlays/double-press.ts'
import { loadAnew } from '#ui/screen/load-anew.ts'
import { toast } from '#ui/toast.ts'
// What these keep outlives the page, so a sign-out must clear it whichever screens have loaded.
import '#shell/registration/registration-draft.ts'
import '#shell/sign-in/kept-number.ts'

/** Signs out once when the service says that the account, or this persona of it, was deleted. */
function watchForDeletedAccount(): void {
  let isSigningOut = false
  onAccountGone((gone) => {
    if (isSigningOut) return
    isSigningOut = true
    const key = gone === 'account' ? 'deletion.goneAccount' : 'deletion.gonePersona'
    void session.logout().finally(() => {
      // Only now: the sign-out takes every toast away.
      toast(i18next.t(key, { ns: 'settings' }))
      isSigningOut = false
    })
  })
}

function announceNewBuild(): void {
  toast(i18next.t('build.newVersion'), {
    duration: Number.POSITIVE_INFINITY,
    action: { label: i18next.t('build.update'), onClick: loadAnew },
  })
}

/** Without a worker there is no push and no start offline, and everything else works. */
async function installWorker(): Promise<void> {
  if (!('serviceWorker' in navigator)) return
  // It keeps the typeface, too: one that is still on its way would come twice.
  await document.fonts.ready
  await registerWorker().catch(() => {})
}

/** On a poor line the first page needs all of the network. */
const FIRST_PAGE_MS = 5000

function afterFirstPage(): void {
  if (!isNativeShell()) void installWorker()
  if (selfUpdates) watchForNewBuild({ ...thisPage, running: runningBundleName() }, announceNewBuild)
}

/** What lives as long as the page and draws nothing. */
export function startPageLife(): void {
  watchTimeAway()
  session.installRefreshScheduler()
  void session.checkAuth()
  watchForDeletedAccount()
  onTouch(pageSound.touched)
  ignoreStrayPresses(document)
  if (!isNativeShell()) startInstallTracking()
  setTimeout(afterFirstPage, FIRST_PAGE_MS)
}
