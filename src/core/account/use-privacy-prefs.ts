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
    enabled: token !== null,
  })
}
