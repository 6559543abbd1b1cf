import { useQuery } from '@tanstack/react-query'
import { useAccessToken } from '../session/page-session.ts'
import { PrivacyApi } from './privacy.ts'

export const privacyPrefsKey = ['privacy-prefs'] as const

/** What others may see of the signed-in person; nothing until it is known. */
export function usePrivacyPrefs() {
  const token = useAccessToken()
  return useQuery({
    queryKey: privacyPrefsKey,
    queryFn: PrivacyApi.getPrefs,
    staleTime: 30_000,
    // Without a network it would otherwise wait in silence, behind switches that show off.
    networkMode: 'always',
    enabled: token !== null,
  })
}
