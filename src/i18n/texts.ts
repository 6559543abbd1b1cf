import type auth from './auth/auth.en.ts'
import type callsBar from './calls/bar.en.ts'
import type callsTimeline from './calls/timeline.en.ts'
import type chat from './chat/chat.en.ts'
import type chatConference from './chat/conference.en.ts'
import type chatDetails from './chat/details.en.ts'
import type chatRealtime from './chat/realtime.en.ts'
import type common from './common/common.en.ts'
import type details from './details/details.en.ts'
import type familyInvitations from './family/invitations.en.ts'
import type roomsLiveBar from './rooms/live-bar.en.ts'
import type roomsMember from './rooms/member.en.ts'
import type settingsFirst from './settings/first.en.ts'
import type settingsLegal from './settings/legal.en.ts'
import type settingsLock from './settings/lock.en.ts'
import type settingsMenu from './settings/menu.en.ts'
import type settingsSignOut from './settings/sign-out.en.ts'

/**
 * Every namespace, by its English texts; a new one joins here. These are types only: a catalogue is
 * loaded by the screens that show it. A namespace of two files is the intersection of both.
 */
export interface Texts {
  common: typeof common
  auth: typeof auth
  calls: typeof callsBar & typeof callsTimeline
  chat: typeof chat & typeof chatConference & typeof chatDetails & typeof chatRealtime
  details: typeof details
  family: typeof familyInvitations
  rooms: typeof roomsLiveBar & typeof roomsMember
  settings: typeof settingsFirst &
    typeof settingsLegal &
    typeof settingsLock &
    typeof settingsMenu &
    typeof settingsSignOut
}

/** The same keys as in English, in another language. */
export type Translated<English> = {
  [Key in keyof English]: English[Key] extends string ? string : Translated<English[Key]>
}

declare module 'i18next' {
  interface CustomTypeOptions {
    defaultNS: 'common'
    resources: Texts
  }
}
