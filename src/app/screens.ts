import { LoginScreen } from '#shell/sign-in/LoginScreen.tsx'
import { lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { kitScreens } from './kit-screens.ts'

/**
 * Every screen that a route shows, or a layout in its place, each from its own file: a feature's
 * `screens.ts` would bring all that it exports, the other persona's screens too. The route table says for
 * whom each is fetched ahead.
 */
export const screens = {
  ShellChooser: lazyScreen(() =>
    import('#shell/layout/ShellChooser.tsx').then((m) => m.ShellChooser),
  ),
  AppLockScreen: lazyScreen(() =>
    import('#shell/lock/AppLockScreen.tsx').then((m) => m.AppLockScreen),
  ),
  ChatLayoutPage: lazyScreen(() =>
    import('#chat/list/ChatLayoutPage.tsx').then((m) => m.ChatLayoutPage),
  ),
  ChatPage: lazyScreen(() => import('#chat/pane/ChatPage.tsx').then((m) => m.ChatPage)),
  CareGroupPage: lazyScreen(() =>
    import('#chat/pane/CareGroupPage.tsx').then((m) => m.CareGroupPage),
  ),
  LiveEventStagePage: lazyScreen(() =>
    import('#rooms/live/LiveEventStagePage.tsx').then((m) => m.LiveEventStagePage),
  ),
  RoomsDirectoryPage: lazyScreen(() =>
    import('#rooms/directory/RoomsDirectoryPage.tsx').then((m) => m.RoomsDirectoryPage),
  ),
  RoomEventDetailsPage: lazyScreen(() =>
    import('#rooms/event/RoomEventDetailsPage.tsx').then((m) => m.RoomEventDetailsPage),
  ),
  RoomShareLanding: lazyScreen(() =>
    import('#rooms/share/ShareLandings.tsx').then((m) => m.RoomShareLanding),
  ),
  EventShareLanding: lazyScreen(() =>
    import('#rooms/share/ShareLandings.tsx').then((m) => m.EventShareLanding),
  ),
  EventShareRedirect: lazyScreen(() =>
    import('#rooms/share/ShareLandings.tsx').then((m) => m.EventShareRedirect),
  ),
  LegacyRoomRoute: lazyScreen(() =>
    import('#calls/conference/room/LegacyRoomRoute.tsx').then((m) => m.LegacyRoomRoute),
  ),
  CallRoutePage: lazyScreen(() =>
    import('#calls/layer/CallRoutePage.tsx').then((m) => m.CallRoutePage),
  ),
  AssistantChatPage: lazyScreen(() =>
    import('#chat/pane/AssistantChatPage.tsx').then((m) => m.AssistantChatPage),
  ),
  RoomChatPage: lazyScreen(() =>
    import('#rooms/room/RoomChatPage.tsx').then((m) => m.RoomChatPage),
  ),
  JourneyPage: lazyScreen(() => import('#journey/home/JourneyPage.tsx').then((m) => m.JourneyPage)),
  // In the first load: a visitor waits for no second file, and signing out needs no network.
  LoginScreen,
  LegalDocumentPage: lazyScreen(() =>
    import('#settings/legal/LegalDocumentPage.tsx').then((m) => m.LegalDocumentPage),
  ),
  FaqPage: lazyScreen(() => import('#settings/legal/FaqPage.tsx').then((m) => m.FaqPage)),
  DeletionPage: lazyScreen(() =>
    import('#settings/deletion/DeletionPage.tsx').then((m) => m.DeletionPage),
  ),
  SupportPage: lazyScreen(() =>
    import('#settings/support/SupportPage.tsx').then((m) => m.SupportPage),
  ),
  FamilyMembersPage: lazyScreen(() =>
    import('#settings/family/FamilyMembersPage.tsx').then((m) => m.FamilyMembersPage),
  ),
  SettingsPage: lazyScreen(() =>
    import('#settings/page/SettingsPage.tsx').then((m) => m.SettingsPage),
  ),
  FamilyMorePage: lazyScreen(() =>
    import('#settings/menu/FamilyMorePage.tsx').then((m) => m.FamilyMorePage),
  ),
  PractitionerMorePage: lazyScreen(() =>
    import('#settings/menu/PractitionerMorePage.tsx').then((m) => m.PractitionerMorePage),
  ),
  PractitionerHome: lazyScreen(() =>
    import('#care/clients/PractitionerHome.tsx').then((m) => m.PractitionerHome),
  ),
  PractitionerTasksPage: lazyScreen(() =>
    import('#care/tasks/PractitionerTasksPage.tsx').then((m) => m.PractitionerTasksPage),
  ),
  PractitionerAssistantListPage: lazyScreen(() =>
    import('#care/assistant/PractitionerAssistantListPage.tsx').then(
      (m) => m.PractitionerAssistantListPage,
    ),
  ),
  PractitionerAssistantThreadPage: lazyScreen(() =>
    import('#care/assistant/PractitionerAssistantThreadPage.tsx').then(
      (m) => m.PractitionerAssistantThreadPage,
    ),
  ),
  RoomDetailsPage: lazyScreen(() =>
    import('#rooms/details/RoomDetailsPage.tsx').then((m) => m.RoomDetailsPage),
  ),
  RoomManagePage: lazyScreen(() =>
    import('#rooms/manage/RoomManagePage.tsx').then((m) => m.RoomManagePage),
  ),
  HostIncomePage: lazyScreen(() =>
    import('#lumeth/income/HostIncomePage.tsx').then((m) => m.HostIncomePage),
  ),
  AccountSetupScreen: lazyScreen(() =>
    import('#shell/registration/AccountSetupScreen.tsx').then((m) => m.AccountSetupScreen),
  ),
  KeptChildStep: lazyScreen(() =>
    import('#shell/registration/KeptChildStep.tsx').then((m) => m.KeptChildStep),
  ),
  PersonaSetupScreen: lazyScreen(() =>
    import('#shell/registration/PersonaSetupScreen.tsx').then((m) => m.PersonaSetupScreen),
  ),
  /** A part, since it lies over a page: the shape of a screen would stand below that, and lengthen it. */
  TermsReacceptGate: lazyPart(
    () => import('#account/legal/TermsReacceptGate.tsx').then((m) => m.TermsReacceptGate),
    () => ({ isOpen: true, close() {} }),
  ),
  ClientViewPage: lazyScreen(() =>
    import('#care/client-view/ClientViewPage.tsx').then((m) => m.ClientViewPage),
  ),
  HostedSessionPage: lazyScreen(() =>
    import('#plan/hosted/HostedSessionPage.tsx').then((m) => m.HostedSessionPage),
  ),
  PlannerPage: lazyScreen(() => import('#plan/planner/PlannerPage.tsx').then((m) => m.PlannerPage)),
  CentreConnectionsPage: lazyScreen(() =>
    import('#plan/centres/CentrePages.tsx').then((m) => m.CentreConnectionsPage),
  ),
  MyCentresPage: lazyScreen(() =>
    import('#plan/centres/CentrePages.tsx').then((m) => m.MyCentresPage),
  ),
  ClinicProfilePage: lazyScreen(() =>
    import('#plan/centres/CentrePages.tsx').then((m) => m.ClinicProfilePage),
  ),
  ClinicTodayPage: lazyScreen(() =>
    import('#plan/clinic/ClinicTodayPage.tsx').then((m) => m.ClinicTodayPage),
  ),
  ClinicSessionReportPage: lazyScreen(() =>
    import('#plan/clinic/ClinicSessionReportPage.tsx').then((m) => m.ClinicSessionReportPage),
  ),
  RedeemPage: lazyScreen(() => import('#care/invite/RedeemPage.tsx').then((m) => m.RedeemPage)),
  CareLinkPage: lazyScreen(() =>
    import('#care/invite/CareLinkPage.tsx').then((m) => m.CareLinkPage),
  ),
  ...kitScreens(),
}
