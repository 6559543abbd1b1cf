import { useQuery } from '@tanstack/react-query'
import { featureFlags } from '#core/config/feature-flags.ts'
import { profile } from '#core/config/profile.ts'
import { notificationsApi } from '#core/notifications/notification-service.ts'
import { tokenApc } from '#core/session/claims.ts'
import { useAccessToken } from '#core/session/page-session.ts'
import { notificationHomeFor, visibleCategoryRows } from './categories.ts'

/** The categories of the persona that the token names, whatever the page's address. */
export function useCategories() {
  const token = useAccessToken()
  const home = notificationHomeFor(tokenApc(token))
  const queryKey = ['notification-category-prefs', home]
  const read = useQuery({
    queryKey,
    queryFn: () => notificationsApi.getCategoryPreferences(home),
    // Without a network it would otherwise wait in silence, behind switches that show off.
    networkMode: 'always',
    enabled: token !== null,
  })
  const offered = { rooms: featureFlags.rooms(), clinicSection: profile.clinicSection }
  return { home, queryKey, read, rows: visibleCategoryRows(home, read.data, offered) }
}
