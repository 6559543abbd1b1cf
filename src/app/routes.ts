import { createElement, type PropsWithChildren, type ReactNode } from 'react'
import { Navigate, Outlet, type RouteObject } from 'react-router'
import { featureFlags } from '#core/config/feature-flags.ts'
import { profile } from '#core/config/profile.ts'
import { LEGACY_PATHS } from '#core/navigation/legacy-paths.ts'
import type { Persona } from '#core/persona/model.ts'
import { RequireAuth as SignedInOnly } from '#shell/guards/RequireAuth.tsx'
import { SignedOutOnly } from '#shell/guards/SignedOutOnly.tsx'
import { LoginScreen } from '#shell/sign-in/LoginScreen.tsx'
import { RouteErrorPage } from '#ui/errors/RouteErrorPage.tsx'
import { type AnyScreen, partsOf, using } from '#ui/screen/LazyScreen.tsx'
import { LostPage } from './LostPage.tsx'
import { expectSignIn } from './loading.ts'
import type { Audience, RouteNotes } from './reach.ts'
import { EventShareRoute, RoomShareRoute } from './ShareRoutes.tsx'
import { screens } from './screens.ts'

/** Draws the components one inside the other; the last one is the screen. */
function nest(components: AnyScreen[]): ReactNode {
  return components.reduceRight<ReactNode>(
    (children, Component) => createElement(Component, null, children),
    undefined,
  )
}

/** A route that draws these components, and knows what has to be fetched for them. */
const drawing = (...components: AnyScreen[]) => ({
  element: nest(components),
  errorElement: createElement(RouteErrorPage),
  handle: { parts: components.flatMap(partsOf) } satisfies RouteNotes,
})

/** The components shown at an address, outermost first. */
const at = (path: string, ...components: AnyScreen[]): RouteObject => ({
  path,
  ...drawing(...components),
})

/** The frame around the pages below an address. */
const layout = (path: string, frames: AnyScreen[], children: RouteObject[]): RouteObject => ({
  path,
  ...drawing(...frames, Outlet),
  children,
})

/** A frame around pages of different addresses. */
const framed = (Frame: AnyScreen, children: RouteObject[]): RouteObject => ({
  ...drawing(Frame),
  children,
})

const index = (screen: AnyScreen): RouteObject => ({ index: true, ...drawing(screen) })

/** Says for whom these pages are fetched ahead. Who may see them is up to their guards. */
const meantFor = (audience: Audience, ...routes: RouteObject[]): RouteObject[] =>
  routes.map((route) => ({ ...route, handle: { ...route.handle, audience } }))

/** A page that few people ever open: it is fetched when it is opened, not ahead. */
const seldom = (route: RouteObject): RouteObject => ({
  ...route,
  handle: { ...route.handle, isSeldom: true },
})

const when = (condition: boolean, ...routes: RouteObject[]) => (condition ? routes : [])

const to = (address: string) => () => createElement(Navigate, { to: address, replace: true })

const RequireAuth = using(SignedInOnly, { SignedIn: screens.SignedIn })

const TodayPage = using(screens.JourneyPage, { today: true })

const registering = (screen: AnyScreen) => [
  SignedOutOnly,
  screens.RegistrationGate,
  using(screen, { registration: true }),
]

/** A persona's pages, behind its own entrance and in its own layout. */
function home(path: string, persona: Persona, pages: RouteObject[]): RouteObject[] {
  const frames = [
    RequireAuth,
    using(screens.PersonaGate, { home: persona }),
    using(screens.ShellChooser, { persona }),
  ]
  return meantFor(persona, layout(path, frames, pages))
}

/** In a deployment without communities. */
const Ungated = ({ children }: PropsWithChildren) => children

/**
 * Every address of the client, and who may see what stands there. The switches are read once: they
 * do not change while the page lives.
 */
export function routeTable(on = featureFlags): RouteObject[] {
  const rooms = on.rooms()
  const skills = on.skills()
  const assistantShell = on.assistantShell()
  const { clinicSection } = profile
  const RoomKindGate = rooms ? screens.RoomKindGate : Ungated

  const chatPages = [
    index(assistantShell ? screens.AssistantChatPage : screens.ChatPage),
    ...when(!assistantShell, at('chat/:conversationId', screens.ChatPage)),
    ...when(
      assistantShell,
      seldom(at('chat/:conversationId', on.lumeth() ? screens.CareGroupPage : to('/'))),
    ),
    seldom(
      at(
        'room/:roomId',
        ...(assistantShell
          ? [RoomKindGate, to(rooms ? '/rooms' : '/')]
          : [using(screens.LegacyRoomRoute, { Gate: RoomKindGate })]),
      ),
    ),
    at('call/:conversationId', assistantShell ? to('/') : screens.CallRoutePage),
  ]

  const guardianPages = [
    ...(assistantShell ? chatPages : [framed(screens.ChatLayoutPage, chatPages)]),
    ...when(assistantShell, at('family', on.familyMembers() ? screens.FamilyMembersPage : to('/'))),
    ...when(assistantShell && skills, at('today', TodayPage), at('more', screens.FamilyMorePage)),
    ...when(
      rooms,
      at('rooms', screens.RoomsDirectoryPage),
      at('rooms/:roomId', screens.RoomChatPage),
      at('rooms/:roomId/events/:eventId', screens.RoomEventDetailsPage),
      seldom(at('rooms/:roomId/live/:eventId', screens.LiveEventStagePage)),
      seldom(at('rooms/:roomId/details', screens.RoomDetailsPage)),
      seldom(at('rooms/:roomId/manage', screens.RoomManagePage)),
    ),
    ...when(!rooms, at('rooms/*', to('/'))),
    at('journey', screens.JourneyPage),
    at('planner', screens.PlannerPage),
    seldom(at('planner/sessions/:stepId/live', screens.HostedSessionPage)),
    at('settings', screens.SettingsPage),
    seldom(at('settings/delete', screens.DeletionPage)),
    seldom(at('legal/:doc', screens.LegalDocumentPage)),
    seldom(at('help/faq', screens.FaqPage)),
    at('kit/screen', screens.KitScreen),
    seldom(at('support', screens.SupportPage)),
    ...when(on.lumeth(), seldom(at('settings/income', screens.HostIncomePage))),
    seldom(at('settings/connections', screens.CentreConnectionsPage)),
    seldom(at('settings/centres', screens.MyCentresPage)),
    seldom(at('settings/connections/clinics/:clinicId', screens.ClinicProfilePage)),
  ]

  const practitionerPages = [
    index(screens.PractitionerHome),
    at('tasks', screens.PractitionerTasksPage),
    at('chat', screens.PractitionerAssistantListPage),
    at('chat/:key', screens.PractitionerAssistantThreadPage),
    at('more', screens.PractitionerMorePage),
    at('clinic', clinicSection ? screens.ClinicTodayPage : to('/practitioner')),
    at('clinic/:bookingId', clinicSection ? screens.ClinicSessionReportPage : to('/practitioner')),
    at('settings', screens.SettingsPage),
    seldom(at('settings/delete', screens.DeletionPage)),
    seldom(at('legal/:doc', screens.LegalDocumentPage)),
    seldom(at('support', screens.SupportPage)),
    at('clients/:profileId', screens.ClientViewPage),
    at('redeem', screens.RedeemPage),
    at('kit/screen', screens.KitScreen),
  ]

  return [
    ...meantFor(
      'signedOut',
      at('/login', SignedOutOnly, using(LoginScreen, { onNumberBegun: expectSignIn })),
      at('/login/legal/:doc', SignedOutOnly, screens.LegalDocumentPage),
    ),
    seldom(
      at(
        '/r/:roomId',
        rooms ? using(RoomShareRoute, { Landing: screens.RoomShareLanding }) : to('/'),
      ),
    ),
    seldom(
      at(
        '/events/:eventId',
        rooms
          ? using(EventShareRoute, {
              Landing: screens.EventShareLanding,
              Redirect: screens.EventShareRedirect,
            })
          : to('/'),
      ),
    ),
    ...meantFor(
      'newcomer',
      at('/register', ...registering(screens.AccountSetupScreen)),
      at('/register/persona', ...registering(screens.PersonaSetupScreen)),
    ),
    ...meantFor(
      'signedIn',
      seldom(at('/account-setup', RequireAuth, screens.AccountSetupScreen)),
      ...when(
        skills,
        seldom(at('/account-setup/persona', RequireAuth, screens.PersonaSetupScreen)),
        seldom(at('/care-invite/:target', RequireAuth, screens.CareLinkPage)),
      ),
      ...LEGACY_PATHS.map((path) => at(path, RequireAuth, screens.LegacyRedirect)),
    ),
    ...when(skills, ...home('/practitioner', 'practitioner', practitionerPages)),
    ...home('/', 'guardian', guardianPages),
    at('/kit', screens.KitPage),
    at('*', LostPage),
  ]
}
