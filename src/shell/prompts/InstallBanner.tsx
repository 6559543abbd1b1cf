import { Smartphone, X } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import {
  installDismissedRecently,
  promptInstall,
  rememberInstallDismissed,
  useInstallState,
} from './install-tracking.ts'
import '../texts.ts'

const InstallHowToDialog = lazyPart(() =>
  import('./InstallHowToDialog.tsx').then((m) => m.InstallHowToDialog),
)

/** Suggests to put the app on the device. */
export function InstallBanner({ className }: { className?: string }) {
  const { isStandalone, canPrompt, isIos, justInstalled } = useInstallState()
  const [isHidden, setHidden] = useState(installDismissedRecently)
  const [isHowToOpen, setHowToOpen] = useState(false)
  const isEligible = !isStandalone && !justInstalled && (canPrompt || isIos)

  const install = async () => {
    if ((await promptInstall()) === 'accepted') setHidden(true)
  }
  const dismiss = () => {
    rememberInstallDismissed()
    setHidden(true)
  }
  return (
    <>
      {isEligible && !isHidden && (
        <Suggestion
          canPrompt={canPrompt}
          onInstall={canPrompt ? () => void install() : () => setHowToOpen(true)}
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

interface SuggestionProps {
  canPrompt: boolean
  onInstall: () => void
  onDismiss: () => void
  className?: string
}

function Suggestion({ canPrompt, onInstall, onDismiss, className }: SuggestionProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  return (
    <section
      aria-label={t('shared.install.region')}
      className={mergeClassNames(
        'flex gap-3 rounded-card border border-hairline bg-card p-4 shadow-float',
        className,
      )}
    >
      <span
        aria-hidden="true"
        className="grid size-10 flex-none place-items-center rounded-sm bg-sage-tint text-sage-text"
      >
        <Smartphone size={20} />
      </span>
      <div className="min-w-0 flex-1">
        <p className="font-semibold leading-snug text-heading">{t('shared.install.title')}</p>
        <p className="mt-0.5 text-small text-text-muted">{t('shared.install.body')}</p>
        <div className="mt-3 flex gap-2">
          <AppButton variant="brand" size="sm" onClick={onInstall}>
            {t(canPrompt ? 'shared.install.install' : 'shared.install.howTo')}
          </AppButton>
          <AppButton variant="text" size="sm" onClick={onDismiss}>
            {common('actions.notNow')}
          </AppButton>
        </div>
      </div>
      <IconButton
        aria-label={t('shared.install.dismiss')}
        onClick={onDismiss}
        className="-me-2.5 -mt-2.5 text-text-muted"
      >
        <X aria-hidden="true" size={18} />
      </IconButton>
    </section>
  )
}
