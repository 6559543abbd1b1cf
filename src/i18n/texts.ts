import type auth from './auth/auth.en.ts'
import type authLicence from './auth/licence.en.ts'
import type authPages from './auth/pages.en.ts'
import type authRegistration from './auth/registration.en.ts'
import type authSignedOut from './auth/signed-out.en.ts'
import type authTermsSheet from './auth/terms-sheet.en.ts'
import type callsBar from './calls/bar.en.ts'
import type callsCall from './calls/call.en.ts'
import type callsExplain from './calls/explain.en.ts'
import type callsLive from './calls/live.en.ts'
import type callsTimeline from './calls/timeline.en.ts'
import type careFamily from './care/family.en.ts'
import type careJourney from './care/journey.en.ts'
import type carePractitioner from './care/practitioner.en.ts'
import type chat from './chat/chat.en.ts'
import type chatConference from './chat/conference.en.ts'
import type chatDetails from './chat/details.en.ts'
import type chatRealtime from './chat/realtime.en.ts'
import type clinic from './clinic/clinic.en.ts'
import type commonCallPermission from './common/call-permission.en.ts'
import type common from './common/common.en.ts'
import type commonNewChat from './common/new-chat.en.ts'
import type commonPages from './common/pages.en.ts'
import type commonPushToast from './common/push-toast.en.ts'
import type commonUpload from './common/upload.en.ts'
import type commonWrite from './common/write.en.ts'
import type connections from './connections/centres.en.ts'
import type details from './details/details.en.ts'
import type familyInvitations from './family/invitations.en.ts'
import type familyMembers from './family/members.en.ts'
import type journeyChoices from './journey/choices.en.ts'
import type journeyFactsheet from './journey/factsheet.en.ts'
import type journeyMedication from './journey/medication.en.ts'
import type journeyProfile from './journey/profile.en.ts'
import type journeySetup from './journey/setup.en.ts'
import type lumethArea from './lumeth/area.en.ts'
import type lumethBar from './lumeth/bar.en.ts'
import type lumethCommon from './lumeth/common.en.ts'
import type lumethHost from './lumeth/host.en.ts'
import type lumethIncome from './lumeth/income.en.ts'
import type lumethJourney from './lumeth/journey.en.ts'
import type lumethWindow from './lumeth/window.en.ts'
import type planHosted from './plan/hosted.en.ts'
import type planPlanner from './plan/planner.en.ts'
import type roomsLanding from './rooms/landing.en.ts'
import type roomsLiveBar from './rooms/live-bar.en.ts'
import type roomsManage from './rooms/manage.en.ts'
import type roomsMember from './rooms/member.en.ts'
import type rooms from './rooms/rooms.en.ts'
import type roomsStage from './rooms/stage.en.ts'
import type settingsDeletion from './settings/deletion.en.ts'
import type settingsDeletionBanner from './settings/deletion-banner.en.ts'
import type settingsFaq from './settings/faq.en.ts'
import type settingsFirst from './settings/first.en.ts'
import type settingsLegal from './settings/legal.en.ts'
import type settingsLock from './settings/lock.en.ts'
import type settingsLockSheet from './settings/lock-sheet.en.ts'
import type settingsMenu from './settings/menu.en.ts'
import type settingsPage from './settings/page.en.ts'
import type settingsSignOut from './settings/sign-out.en.ts'
import type settingsSupport from './settings/support.en.ts'
import type skillsGrowth from './skills/growth.en.ts'
import type skillsJourney from './skills/journey.en.ts'
import type skillsPractitioner from './skills/practitioner.en.ts'

/**
 * Every namespace, by its English texts; a new one joins here. These are types only: a catalogue is
 * loaded by the screens that show it. A namespace of two files is the intersection of both.
 */
export interface Texts {
  common: typeof common &
    typeof commonPages &
    typeof commonCallPermission &
    typeof commonPushToast &
    typeof commonNewChat &
    typeof commonUpload &
    typeof commonWrite
  auth: typeof auth &
    typeof authPages &
    typeof authRegistration &
    typeof authLicence &
    typeof authSignedOut &
    typeof authTermsSheet
  calls: typeof callsBar &
    typeof callsLive &
    typeof callsCall &
    typeof callsExplain &
    typeof callsTimeline
  care: typeof careFamily & typeof careJourney & typeof carePractitioner
  chat: typeof chat & typeof chatConference & typeof chatDetails & typeof chatRealtime
  clinic: typeof clinic
  connections: typeof connections
  details: typeof details
  family: typeof familyInvitations & typeof familyMembers
  journey: typeof journeyChoices &
    typeof journeyFactsheet &
    typeof journeyMedication &
    typeof journeyProfile &
    typeof journeySetup
  lumeth: typeof lumethJourney &
    typeof lumethArea &
    typeof lumethBar &
    typeof lumethCommon &
    typeof lumethHost &
    typeof lumethIncome &
    typeof lumethWindow
  plan: typeof planHosted & typeof planPlanner
  rooms: typeof rooms &
    typeof roomsLanding &
    typeof roomsLiveBar &
    typeof roomsManage &
    typeof roomsMember &
    typeof roomsStage
  settings: typeof settingsDeletion &
    typeof settingsDeletionBanner &
    typeof settingsFaq &
    typeof settingsFirst &
    typeof settingsLegal &
    typeof settingsLock &
    typeof settingsLockSheet &
    typeof settingsMenu &
    typeof settingsPage &
    typeof settingsSignOut &
    typeof settingsSupport
  skills: typeof skillsGrowth & typeof skillsJourney & typeof skillsPractitioner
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
