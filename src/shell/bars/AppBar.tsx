import { Menu } from 'lucide-react'
import { type ReactNode, useContext, useSyncExternalStore } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { PersonaSwitchButton } from '#account/persona-switch/PersonaSwitchButton.tsx'
import { historyIndex, trimTrailingSlashes } from '#core/navigation/back-stack.ts'
import {
  activeTabFor,
  isSecondaryTabRoot,
  isTabRootLocation,
  MORE_PATH,
  navTabsFor,
  rootTabsFor,
  upLocationFor,
} from '#core/navigation/tabs.ts'
import type { Persona } from '#core/persona/model.ts'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { type ScreenHeaderConfig, ScreenHeaderContext } from '#ui/screen/screen-header.ts'
import { wayBack } from '../layout/back-context.ts'
import { AssistantTitle } from './AssistantTitle.tsx'
import { BackToChatButton } from './BackToChatButton.tsx'
import { BarTitle } from './BarTitle.tsx'

const nothing = () => () => {}
const none = () => null

/** What the screen below wants the bar to say. */
function useScreenHeaderConfig(): ScreenHeaderConfig | null {
  const registry = useContext(ScreenHeaderContext)
  return useSyncExternalStore(registry?.subscribe ?? nothing, registry?.current ?? none)
}

interface AppBarProps {
  persona: Persona
  /** The page has moved below the bar. */
  scrolled: boolean
}

export function AppBar({ persona, scrolled }: AppBarProps) {
  const { pathname, search } = useLocation()
  const header = useScreenHeaderConfig()
  const isAssistantHome = persona === 'guardian' && trimTrailingSlashes(pathname) === '/'
  const isTabRoot = isTabRootLocation(navTabsFor(persona), pathname, search)
  // The titles of all tabs stand at one height, so that of a second line the bar grows.
  const height =
    isAssistantHome || (isTabRoot && header?.subtitle)
      ? 'min-h-[calc(var(--qu-safe-top)+4.5rem)] pb-4'
      : 'min-h-[calc(var(--qu-safe-top)+3.5rem)]'
  return (
    <header
      data-testid="app-bar"
      data-root={isTabRootLocation(rootTabsFor(persona), pathname, search) || undefined}
      className={`relative z-bar flex flex-none items-center gap-1 border-b bg-page px-2 pt-safe-top transition-colors duration-fast ${height} ${scrolled ? 'border-hairline' : 'border-transparent'}`}
    >
      {isAssistantHome ? <HomeBar /> : <PageBar persona={persona} header={header} />}
    </header>
  )
}

function HomeBar() {
  const { t } = useTranslation()
  const navigate = useNavigate()
  return (
    <>
      <IconButton
        data-testid="app-bar-menu"
        aria-label={t('nav.menu')}
        onClick={() => void navigate(MORE_PATH)}
      >
        <Menu aria-hidden="true" size={24} />
      </IconButton>
      <AssistantTitle />
      <PersonaSwitchButton />
    </>
  )
}

interface PageBarProps {
  persona: Persona
  header: ScreenHeaderConfig | null
}

function PageBar({ persona, header }: PageBarProps) {
  const { t } = useTranslation()
  const { pathname, search } = useLocation()
  const back = useBackAction(persona, header)
  const isRoot = isTabRootLocation(rootTabsFor(persona), pathname, search)
  const isSecondaryRoot = isSecondaryTabRoot(persona, pathname, search)
  const tab = activeTabFor(navTabsFor(persona), pathname)
  // Until the page says what it is called.
  const isStandIn = !isRoot && !isSecondaryRoot
  const title: ReactNode =
    header?.title ?? (tab && <span aria-busy={isStandIn}>{t(tab.labelKey)}</span>)
  return (
    <>
      {isRoot && <PersonaSwitchButton />}
      {back && (
        <BackButton
          data-testid="app-bar-back"
          aria-label={(!isSecondaryRoot && header?.backLabel) || undefined}
          onClick={back}
        />
      )}
      <BarTitle title={title} subtitle={header?.subtitle} isLarge={isRoot || isSecondaryRoot} />
      {header?.action}
      {persona === 'guardian' && <BackToChatButton short={Boolean(header?.action)} />}
    </>
  )
}

/** What the back button does; nothing on the pages from which there is no way back. */
function useBackAction(
  persona: Persona,
  header: ScreenHeaderConfig | null,
): (() => void) | undefined {
  const location = useLocation()
  const { pathname, search } = location
  const navigate = useNavigate()
  if (isTabRootLocation(rootTabsFor(persona), pathname, search)) return undefined
  const throughHistory = () => {
    if (historyIndex() > 0) void navigate(-1)
    else void navigate(upLocationFor(persona, pathname, search), { replace: true })
  }
  return wayBack(persona, location, header?.onBack, navigate) ?? throughHistory
}
