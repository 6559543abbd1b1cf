import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { Sheet, SheetContent, SheetTitle } from '#ui/overlays/Sheet.tsx'
import { NavSections } from './NavSections.tsx'

/** Screens on which the sections stand beside the page. */
const wide = matchMedia('(min-width: 1024px)')

/** The sections over the page, on narrow screens. */
export function NavDrawer() {
  const { t } = useTranslation()
  const { key } = useLocation()
  const isOpen = useShellStore((store) => store.drawerOpen)
  const setOpen = useShellStore((store) => store.setDrawerOpen)
  // Each navigation has a key of its own, also one to the same page.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above.
  useEffect(() => () => setOpen(false), [key, setOpen])
  useEffect(() => {
    const close = () => setOpen(false)
    wide.addEventListener('change', close)
    return () => wide.removeEventListener('change', close)
  }, [setOpen])

  return (
    <Sheet open={isOpen} onOpenChange={setOpen}>
      <SheetContent
        side="start"
        hideClose
        className="flex w-[85%] max-w-[320px] flex-col overflow-hidden px-0 pb-0 small:max-w-[320px]"
      >
        <SheetTitle className="sr-only">{t('nav.menu')}</SheetTitle>
        <NavSections collapsed={false} />
      </SheetContent>
    </Sheet>
  )
}
