import { pageReturn } from '#core/cache/page-return.ts'
import { askShell } from '#core/config/ask-shell.ts'
import { listenToShell } from '#core/config/listen-to-shell.ts'
import { appLinkHosts, selfUpdates } from '#core/config/profile.ts'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { installExternalLinks } from '#core/navigation/external-links.ts'
import { appLinkPath, shellNavigate } from '#core/navigation/shell-navigation.ts'
import { installBackButton } from './back-button.ts'
import { installCallSession } from './call-session.ts'
import type { LiveUpdateNotices } from './live-update.ts'
import { installPushBridge } from './push-bridge.ts'

const APP_LINK_HOSTS = appLinkHosts()

/** The page's theme colour, as in index.html. */
const STATUS_BAR_COLOR = '#FBF8F1'

function openAppLink({ url }: { url: string }): void {
  const path = appLinkPath(url, APP_LINK_HOSTS)
  if (path) shellNavigate(path)
}

function callNoticeTexts(kind: 'call' | 'hosted') {
  const t = textsIn(currentLanguage(), 'common')
  return {
    title: t(kind === 'hosted' ? 'shell.sessionOngoing' : 'shell.callOngoing'),
    body: t('shell.ongoingBody'),
  }
}

/** Hands the Android shell its jobs, once for each page. The result takes them back. */
export async function installShell(notices: LiveUpdateNotices): Promise<() => void> {
  const stops = [installBackButton(), installExternalLinks(document), installPushBridge()]

  if (selfUpdates) {
    try {
      const { installLiveUpdate } = await import('./live-update.ts')
      stops.push(installLiveUpdate(notices))
    } catch {
      // The next start looks for updates again; links and calls must work in this one.
    }
  }

  stops.push(
    listenToShell((shell) => shell.addListener('pause', pageReturn.pause)),
    listenToShell((shell) => shell.addListener('resume', pageReturn.resume)),
    listenToShell((shell) => shell.addListener('appUrlOpen', openAppLink)),
    installCallSession(callNoticeTexts),
  )

  await askShell(async (shell) => {
    await shell.setStatusBarStyle({ style: 'light' })
    await shell.setStatusBarColor({ color: STATUS_BAR_COLOR })
  })

  return () => {
    for (const stop of stops) stop()
  }
}
