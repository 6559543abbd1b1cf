import { kitScreens } from './kit-screens.ts'
import { lazyScreen } from './LazyScreen.tsx'
import { notReady } from './not-ready.ts'

/**
 * Every screen that a route shows. Each is a file of its own, which the background fetches right
 * after the first paint: `Name: lazyScreen(() => import('#chat/screens.ts').then((m) => m.Name))`.
 */
export const screens = {
  ...notReady,
  ShellChooser: lazyScreen(() =>
    import('#shell/layout/ShellChooser.tsx').then((m) => m.ShellChooser),
  ),
  AppLockScreen: lazyScreen(() =>
    import('#shell/lock/AppLockScreen.tsx').then((m) => m.AppLockScreen),
  ),
  // Apart from the open chat: the list stands before that has come.
  ChatLayoutPage: lazyScreen(() =>
    import('#chat/list/ChatLayoutPage.tsx').then((m) => m.ChatLayoutPage),
  ),
  ChatPage: lazyScreen(() => import('#chat/screens.ts').then((m) => m.ChatPage)),
  AssistantChatPage: lazyScreen(() => import('#chat/screens.ts').then((m) => m.AssistantChatPage)),
  LoginScreen: lazyScreen(() =>
    import('#shell/sign-in/LoginScreen.tsx').then((m) => m.LoginScreen),
  ),
  LegalDocumentPage: lazyScreen(() =>
    import('#settings/legal/LegalDocumentPage.tsx').then((m) => m.LegalDocumentPage),
  ),
  AccountSetupScreen: lazyScreen(() =>
    import('#shell/registration/AccountSetupScreen.tsx').then((m) => m.AccountSetupScreen),
  ),
  PersonaSetupScreen: lazyScreen(() =>
    import('#shell/registration/PersonaSetupScreen.tsx').then((m) => m.PersonaSetupScreen),
  ),
  TermsReacceptGate: lazyScreen(() =>
    import('#account/legal/TermsReacceptGate.tsx').then((m) => m.TermsReacceptGate),
  ),
  // Fetched in this order: what only developers open comes last.
  ...kitScreens(),
}
