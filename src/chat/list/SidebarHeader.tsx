/*
 * Shows the account's face and name beside a button that opens the account drawer. The open state
 * lives here: the button sets it, and the drawer reports its own changes back to it. Without
 * props, the memo keeps redraws of the surrounding pane out.
 */
import { ChevronsUpDown } from 'lucide-react'
import { memo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AccountFace, useAccountName } from '#account/menu/AccountFace.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'

/**
 * Made once, outside the component: a part created while drawing would be a new type each time,
 * and React would mount it afresh.
 */
const AccountDrawer = lazyPart(() =>
  import('#account/menu/AccountDrawer.tsx').then((m) => m.AccountDrawer),
)

/** Who is signed in, with the menu of their account. */
export const SidebarHeader = memo(function SidebarHeader() {
  const { t } = useTranslation('auth')
  const name = useAccountName()
  const [isMenuOpen, setMenuOpen] = useState(false)
  return (
    <header className="flex flex-none items-center gap-2.5 px-4 pb-2 pt-[calc(var(--qu-safe-top)+0.375rem)]">
      <AccountFace size={38} />
      <bdi className="min-w-0 flex-1 truncate text-lead font-bold text-heading ltr:text-left rtl:text-right">
        {name}
      </bdi>
      <IconButton
        aria-label={t('sidebar.accountMenuAria')}
        aria-haspopup="dialog"
        aria-expanded={isMenuOpen}
        onClick={() => setMenuOpen(true)}
        className="-me-2.5"
      >
        <ChevronsUpDown aria-hidden="true" size={22} />
      </IconButton>
      <AfterPaint>
        <AccountDrawer open={isMenuOpen} onOpenChange={setMenuOpen} />
      </AfterPaint>
    </header>
  )
})
