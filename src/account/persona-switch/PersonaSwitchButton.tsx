import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useIdentityMe } from '#core/cache/identity.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { Avatar } from '#ui/avatar/Avatar.tsx'
import { AvatarFallback } from '#ui/avatar/AvatarFallback.tsx'
import { AvatarImage } from '#ui/avatar/AvatarImage.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'

const PersonaSwitchSheet = lazyPart(() =>
  import('./PersonaSwitchSheet.tsx').then((m) => m.PersonaSwitchSheet),
)

/** For people with two homes: their own face, which leads to the other one. */
export function PersonaSwitchButton() {
  const { t } = useTranslation('auth')
  const { data: me } = useIdentityMe()
  const src = useAssetUrl(me?.avatarUrl)
  const { personas } = usePersonas()
  const [isOpen, setOpen] = useState(false)
  if (!featureFlags.skills() || personas.length < 2) return null

  const [initial = '·'] = accountDisplayName(me)
  return (
    <>
      <button
        type="button"
        data-testid="persona-switch-button"
        aria-label={t('persona.switchTitle')}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
        className="grid size-tap flex-none place-items-center rounded-pill"
      >
        <Avatar aria-hidden="true" size={36} tone="neutral">
          {src && <AvatarImage src={src} />}
          <AvatarFallback>{initial.toUpperCase()}</AvatarFallback>
        </Avatar>
      </button>
      <AfterPaint>
        <PersonaSwitchSheet open={isOpen} onOpenChange={setOpen} />
      </AfterPaint>
    </>
  )
}
