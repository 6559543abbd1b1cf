import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useIdentityMe } from '#core/cache/identity.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { AccountFace } from '../menu/AccountFace.tsx'

const PersonaSwitchSheet = lazyPart(() =>
  import('./PersonaSwitchSheet.tsx').then((m) => m.PersonaSwitchSheet),
)

/** For people with two homes: their own face, which leads to the other one. */
export function PersonaSwitchButton() {
  const { t } = useTranslation('auth')
  const { data: me } = useIdentityMe()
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
        <AccountFace size={36} letter={initial.toUpperCase()} />
      </button>
      <AfterPaint>
        <PersonaSwitchSheet open={isOpen} onOpenChange={setOpen} />
      </AfterPaint>
    </>
  )
}
