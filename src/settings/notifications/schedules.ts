import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useStore } from 'zustand'
import { AssistantProfileApi, type CompanionSettings } from '#core/account/assistant-profile.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { notificationsApi, type QuietHours } from '#core/notifications/notification-service.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { toast } from '#ui/toast.ts'
import { createLiveSetting, type LiveSetting } from './live-setting.ts'

const QUIET_HOURS_KEY = ['quiet-hours']
const COMPANION_SETTINGS_KEY = ['companion-settings']

const saying = (key: 'p8b.qhSaveFailed' | 'p8b.cmpSaveFailed') => () =>
  toast.error(textsIn(currentLanguage(), 'settings')(key))

export const quietHours = createLiveSetting<QuietHours, QuietHours>({
  cache: queryClient,
  queryKey: QUIET_HOURS_KEY,
  read: notificationsApi.getQuietHours,
  save: notificationsApi.saveQuietHours,
  onUnseenFailure: saying('p8b.qhSaveFailed'),
})

export const companion = createLiveSetting<CompanionSettings, Partial<CompanionSettings>>({
  cache: queryClient,
  queryKey: COMPANION_SETTINGS_KEY,
  read: AssistantProfileApi.getCompanionSettings,
  save: AssistantProfileApi.updateCompanionSettings,
  onUnseenFailure: saying('p8b.cmpSaveFailed'),
})

onSignOut('stores', quietHours.reset)
onSignOut('stores', companion.reset)

export function useLiveSetting<Value extends object, Change extends Partial<Value>>(
  setting: LiveSetting<Value, Change>,
) {
  useEffect(setting.watch, [])
  return { read: useQuery(setting.query), ...useStore(setting.store) }
}
