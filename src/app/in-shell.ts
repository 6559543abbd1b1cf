// Loaded only inside the Android shell, which may draw nothing itself: its notices come from here.
import i18next from 'i18next'
import { openExternal } from '#core/navigation/external-links.ts'
import { installShell } from '#native/install-shell.ts'
import { loadAnew } from '#ui/screen/load-anew.ts'
import { toast } from '#ui/toast.ts'

function offer(
  text: string,
  label: string,
  onClick: (event: Pick<Event, 'preventDefault'>) => void,
): void {
  toast(text, { duration: Number.POSITIVE_INFINITY, action: { label, onClick } })
}

export function startInShell(): Promise<unknown> {
  const { t } = i18next
  return installShell({
    onNeedsAppUpdate: (packageUrl) =>
      offer(t('shell.appUpdate'), t('shell.appUpdateAction'), () => openExternal(packageUrl)),
    onReady: (applyNow) =>
      offer(t('build.newVersion'), t('build.update'), (event) => loadAnew(event, applyNow)),
  })
}
