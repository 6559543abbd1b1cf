// What nobody needs who only signs in: where each screen's file is, and what all the screens share. It comes
// before the first of them.
import { pageReturn } from '#core/cache/page-return.ts'
import { queryClient } from '#core/cache/query-client.ts'
import '#core/language/page-texts.ts'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'
import { LegacyRedirect } from '#shell/guards/LegacyRedirect.tsx'
import { PersonaGate } from '#shell/guards/PersonaGate.tsx'
import { RegistrationGate } from '#shell/guards/RegistrationGate.tsx'
import { SignedIn } from '#shell/guards/SignedIn.tsx'
import { using } from '#ui/screen/LazyScreen.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { BesidePages, OverPages } from './BesidePages.tsx'
import { kitFiles } from './kit-files.ts'
import { shellSlots } from './shell-slots.ts'

/** A part, since it lies over a page: the shape of a screen would stand below that, and lengthen it. */
const TermsReacceptGate = lazyPart(
  () => import('#account/legal/TermsReacceptGate.tsx').then((m) => m.TermsReacceptGate),
  () => ({ isOpen: true, close() {} }),
)
const SignedInWithTerms = using(SignedIn, { TermsGate: TermsReacceptGate })

/**
 * Every screen that a route shows, or a layout in its place, each from its own file: a feature's
 * `screens.ts` would bring all that it exports, the other persona's screens too. The route table says for
 * whom each is fetched ahead.
 */
export const screenFiles = {
  /** Guards that no visitor meets. They need no file of their own. */
  SignedIn: async () => SignedInWithTerms,
  PersonaGate: async () => PersonaGate,
  LegacyRedirect: async () => LegacyRedirect,
  RegistrationGate: async () => RegistrationGate,

  ShellChooser: () =>
    import('#shell/layout/ShellChooser.tsx').then((m) =>
      using(m.ShellChooser, { slots: shellSlots }),
    ),
  AppLockScreen: () => import('#shell/lock/AppLockScreen.tsx').then((m) => m.AppLockScreen),
  ChatLayoutPage: () => import('#chat/list/ChatLayoutPage.tsx').then((m) => m.ChatLayoutPage),
  ChatPage: () => import('#chat/pane/ChatPage.tsx').then((m) => m.ChatPage),
  CareGroupPage: () => import('#chat/pane/CareGroupPage.tsx').then((m) => m.CareGroupPage),
  LiveEventStagePage: () =>
    import('#rooms/live/LiveEventStagePage.tsx').then((m) => m.LiveEventStagePage),
  RoomsDirectoryPage: () =>
    import('#rooms/directory/RoomsDirectoryPage.tsx').then((m) => m.RoomsDirectoryPage),
  RoomEventDetailsPage: () =>
    import('#rooms/event/RoomEventDetailsPage.tsx').then((m) => m.RoomEventDetailsPage),
  RoomShareLanding: () => import('#rooms/share/ShareLandings.tsx').then((m) => m.RoomShareLanding),
  EventShareLanding: () =>
    import('#rooms/share/ShareLandings.tsx').then((m) => m.EventShareLanding),
  EventShareRedirect: () =>
    import('#rooms/share/ShareLandings.tsx').then((m) => m.EventShareRedirect),
  LegacyRoomRoute: () =>
    import('#calls/conference/room/LegacyRoomRoute.tsx').then((m) => m.LegacyRoomRoute),
  CallRoutePage: () => import('#calls/layer/CallRoutePage.tsx').then((m) => m.CallRoutePage),
  AssistantChatPage: () =>
    import('#chat/pane/AssistantChatPage.tsx').then((m) => m.AssistantChatPage),
  RoomKindGate: () => import('#rooms/room/RoomKindGate.tsx').then((m) => m.RoomKindGate),
  RoomChatPage: () => import('#rooms/room/RoomChatPage.tsx').then((m) => m.RoomChatPage),
  JourneyPage: () => import('#journey/home/JourneyPage.tsx').then((m) => m.JourneyPage),
  LegalDocumentPage: () =>
    import('#settings/legal/LegalDocumentPage.tsx').then((m) => m.LegalDocumentPage),
  FaqPage: () => import('#settings/legal/FaqPage.tsx').then((m) => m.FaqPage),
  DeletionPage: () => import('#settings/deletion/DeletionPage.tsx').then((m) => m.DeletionPage),
  SupportPage: () => import('#settings/support/SupportPage.tsx').then((m) => m.SupportPage),
  FamilyMembersPage: () =>
    import('#settings/family/FamilyMembersPage.tsx').then((m) => m.FamilyMembersPage),
  SettingsPage: () => import('#settings/page/SettingsPage.tsx').then((m) => m.SettingsPage),
  FamilyMorePage: () => import('#settings/menu/FamilyMorePage.tsx').then((m) => m.FamilyMorePage),
  PractitionerMorePage: () =>
    import('#settings/menu/PractitionerMorePage.tsx').then((m) => m.PractitionerMorePage),
  PractitionerHome: () =>
    import('#care/clients/PractitionerHome.tsx').then((m) => m.PractitionerHome),
  PractitionerTasksPage: () =>
    import('#care/tasks/PractitionerTasksPage.tsx').then((m) => m.PractitionerTasksPage),
  PractitionerAssistantListPage: () =>
    import('#care/assistant/PractitionerAssistantListPage.tsx').then(
      (m) => m.PractitionerAssistantListPage,
    ),
  PractitionerAssistantThreadPage: () =>
    import('#care/assistant/PractitionerAssistantThreadPage.tsx').then(
      (m) => m.PractitionerAssistantThreadPage,
    ),
  RoomDetailsPage: () =>
    import('#rooms/details/RoomDetailsPage.tsx').then((m) => m.RoomDetailsPage),
  RoomManagePage: () => import('#rooms/manage/RoomManagePage.tsx').then((m) => m.RoomManagePage),
  HostIncomePage: () => import('#lumeth/income/HostIncomePage.tsx').then((m) => m.HostIncomePage),
  AccountSetupScreen: () =>
    import('#shell/registration/AccountSetupScreen.tsx').then((m) => m.AccountSetupScreen),
  PersonaSetupScreen: () =>
    import('#shell/registration/PersonaSetupScreen.tsx').then((m) => m.PersonaSetupScreen),
  ClientViewPage: () =>
    import('#care/client-view/ClientViewPage.tsx').then((m) => m.ClientViewPage),
  HostedSessionPage: () =>
    import('#plan/hosted/HostedSessionPage.tsx').then((m) => m.HostedSessionPage),
  PlannerPage: () => import('#plan/planner/PlannerPage.tsx').then((m) => m.PlannerPage),
  CentreConnectionsPage: () =>
    import('#plan/centres/CentrePages.tsx').then((m) => m.CentreConnectionsPage),
  MyCentresPage: () => import('#plan/centres/CentrePages.tsx').then((m) => m.MyCentresPage),
  ClinicProfilePage: () => import('#plan/centres/CentrePages.tsx').then((m) => m.ClinicProfilePage),
  ClinicTodayPage: () => import('#plan/clinic/ClinicTodayPage.tsx').then((m) => m.ClinicTodayPage),
  ClinicSessionReportPage: () =>
    import('#plan/clinic/ClinicSessionReportPage.tsx').then((m) => m.ClinicSessionReportPage),
  RedeemPage: () => import('#care/invite/RedeemPage.tsx').then((m) => m.RedeemPage),
  CareLinkPage: () => import('#care/invite/CareLinkPage.tsx').then((m) => m.CareLinkPage),
  ...kitFiles,
}

export const fetchRealtime = () =>
  import('#realtime/bootstrap/RealtimeBootstrap.tsx').then((m) => m.RealtimeBootstrap)

export { BesidePages, OverPages, queryClient }

// The reads live as long as the page, from here on.

queryClient.mount()
onSightChange(() => (isInSight() ? pageReturn.resume() : pageReturn.pause()))
