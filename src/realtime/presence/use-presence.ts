import { useEffect, useState } from 'react'
import { usePrivacyPrefs } from '#core/account/use-privacy-prefs.ts'
import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { notificationsSocket } from '../sockets/page-sockets.ts'
import { createPresence, type Presence, UNKNOWN_PRESENCE } from './presence.ts'

const followPresence = createPresence({
  http: apiClient,
  socket: notificationsSocket,
  apiBase: apiBaseUrl,
})

/** Whether somebody is there now, and when they last were. Unknown without a user id. */
export function usePresence(userId: string | null | undefined): Presence {
  const [heard, setHeard] = useState<{ userId: string; presence: Presence } | null>(null)
  const { data: privacy } = usePrivacyPrefs()

  useEffect(() => {
    if (!userId) return undefined
    const stop = followPresence(userId, (presence) => setHeard({ userId, presence }))
    return () => {
      stop()
      setHeard(null)
    }
  }, [userId])

  const presence = heard && heard.userId === userId ? heard.presence : UNKNOWN_PRESENCE
  // Who hides when they were last here does not see it of others.
  return privacy?.lastSeenVisible === false ? { ...presence, lastSeenAt: null } : presence
}
