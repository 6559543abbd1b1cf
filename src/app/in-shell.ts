// Loaded only inside the Android shell, which may draw nothing itself: its notices come from here.
import i18next from 'i18next'
import { openExternal } from '#core/navigation/external-links.ts'
import { isPageHeld } from '#core/page/hold-page.ts'
import { installShell } from '#native/install-shell.ts'
import { toast } from '#ui/toast.ts'

function offer(text: string, label: string, onClick: () => void): void {
  toast(text, { duration: Number.POSITIVE_INFINITY, action: { label, onClick } })
}

export function startInShell(): Promise<unknown> {
  const { t } = i18next
  return installShell({
    onNeedsAppUpdate: (packageUrl) =>
      offer(t('shell.appUpdate'), t('shell.appUpdateAction'), () => openExternal(packageUrl)),
    onReady: (applyNow) =>
      offer(t('build.newVersion'), t('build.update'), () => {
        // Unlike a browser, the shell does not ask before it takes unsent text or a call away.
        if (isPageHeld()) toast(t('build.updateWaits'), { id: 'update-waits' })
        else applyNow()
      }),
  })
}
