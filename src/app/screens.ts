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
  AssistantChatPage: lazyScreen(() => import('#chat/screens.ts').then((m) => m.AssistantChatPage)),
  ChatPage: lazyScreen(() => import('#chat/screens.ts').then((m) => m.ChatPage)),
  ChatLayoutPage: lazyScreen(() => import('#chat/screens.ts').then((m) => m.ChatLayoutPage)),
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
}
