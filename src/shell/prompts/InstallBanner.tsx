import { Smartphone } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import {
  canBeInstalled,
  installDismissedRecently,
  promptInstall,
  rememberInstallDismissed,
  useInstallState,
} from './install-tracking.ts'
import { Suggestion } from './Suggestion.tsx'

const InstallHowToDialog = lazyPart(() =>
  import('./InstallHowToDialog.tsx').then((m) => m.InstallHowToDialog),
)

/** Suggests to put the app on the device. */
export function InstallBanner({ className }: { className?: string }) {
  const { t } = useTranslation('chat')
  const state = useInstallState()
  const { canPrompt, isIos } = state
  const [isHidden, setHidden] = useState(installDismissedRecently)
  const [isHowToOpen, setHowToOpen] = useState(false)

  const install = async () => {
    if ((await promptInstall()) === 'accepted') setHidden(true)
  }
  const dismiss = () => {
    rememberInstallDismissed()
    setHidden(true)
  }
  return (
    <>
      {canBeInstalled(state) && !isHidden && (
        <Suggestion
          about="install"
          Icon={Smartphone}
          action={t(canPrompt ? 'shared.install.install' : 'shared.install.howTo')}
          onAccept={canPrompt ? () => void install() : () => setHowToOpen(true)}
          onDismiss={dismiss}
          className={className}
        />
      )}
      {/* Stays while the suggestion goes, so that an open dialog is not torn away. */}
      {isIos && (
        <AfterPaint>
          <InstallHowToDialog open={isHowToOpen} onOpenChange={setHowToOpen} />
        </AfterPaint>
      )}
    </>
  )
}
