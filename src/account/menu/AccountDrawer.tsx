import { LogOut, Settings, UserRound } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Drawer, DrawerContent, DrawerDescription, DrawerTitle } from '#ui/overlays/Drawer.tsx'
import { PersonaSwitchList } from '../persona-switch/PersonaSwitchList.tsx'
import { SignOutSheet } from '../sign-out/SignOutSheet.tsx'
import { AccountFace, useAccountName } from './AccountFace.tsx'

interface AccountDrawerProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Off where the settings stand beside the menu anyway. */
  settings?: boolean
}

/** What the signed-in person can do about their account. */
export function AccountDrawer({ open, onOpenChange, settings = true }: AccountDrawerProps) {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  const name = useAccountName()
  const [isSigningOut, setSigningOut] = useState(false)
  const close = () => onOpenChange(false)
  const go = (path: string) => () => {
    close()
    void navigate(path)
  }
  return (
    <>
      <Drawer open={open} onOpenChange={onOpenChange}>
        <DrawerContent className="mx-auto max-w-[35rem] gap-4 px-4 pb-[calc(var(--qu-safe-bottom)+1.5rem)]">
          <DrawerTitle className="sr-only">{t('sidebar.accountMenuAria')}</DrawerTitle>
          <DrawerDescription className="sr-only">
            {t('sidebar.accountMenuDesc', { name })}
          </DrawerDescription>
          <div className="flex flex-none items-center gap-3">
            <AccountFace size={40} />
            <bdi className="min-w-0 flex-1 truncate text-lead font-bold text-heading ltr:text-left rtl:text-right">
              {name}
            </bdi>
          </div>
          <PersonaSwitchList onSwitched={close} className="flex-none" />
          <ListGroup variant="list" className="flex-none">
            <ListRow
              icon={<UserRound />}
              title={t('sidebar.profile')}
              onClick={go('/settings?sheet=profile')}
            />
            {settings && (
              <ListRow
                icon={<Settings />}
                title={t('sidebar.settings')}
                onClick={go('/settings')}
              />
            )}
          </ListGroup>
          <ListGroup variant="list" className="flex-none">
            <ListRow
              icon={<LogOut className="rtl:-scale-x-100" />}
              title={t('sidebar.logOut')}
              tone="danger"
              chevron={false}
              onClick={() => {
                close()
                setSigningOut(true)
              }}
            />
          </ListGroup>
        </DrawerContent>
      </Drawer>
      <SignOutSheet open={isSigningOut} onOpenChange={setSigningOut} />
    </>
  )
}
