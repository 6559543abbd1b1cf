import { ChevronsUpDown } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AccountFace, useAccountName } from '#account/menu/AccountFace.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'

const AccountDrawer = lazyPart(() =>
  import('#account/menu/AccountDrawer.tsx').then((m) => m.AccountDrawer),
)

/** Who is signed in; opens what they can do about their account. */
export function AccountMenu({ collapsed }: { collapsed: boolean }) {
  const { t } = useTranslation('auth')
  const name = useAccountName()
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <button
        type="button"
        aria-label={t('sidebar.accountMenuAria')}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setOpen(true)}
        className={`flex h-12 items-center gap-3 rounded-field transition-colors duration-fast -outline-offset-2 hover:bg-cream-warm ${collapsed ? 'mx-auto w-tap justify-center' : 'w-full px-2 text-start'}`}
      >
        <AccountFace size={38} />
        {!collapsed && (
          <>
            <span className="min-w-0 flex-1 qu-cut font-semibold text-heading">
              <bdi>{name}</bdi>
            </span>
            <ChevronsUpDown aria-hidden="true" size={20} className="flex-none text-text-muted" />
          </>
        )}
      </button>
      <AfterPaint>
        <AccountDrawer open={isOpen} onOpenChange={setOpen} settings={false} />
      </AfterPaint>
    </>
  )
}
