import { useMutation, useQuery } from '@tanstack/react-query'
import { type AssistantConsent, AssistantProfileApi } from '#core/account/assistant-profile.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { currentLanguage } from '#core/language/language.ts'
import { refreshAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { acceptFamilyBotConsent, consentFailureRef } from './accept-consent.ts'

const familyBotConsentKey = ['familybot', 'consent'] as const
const FRESH_MS = 60_000

const accept = () =>
  acceptFamilyBotConsent({
    accept: () => AssistantProfileApi.setConsent('accept', currentLanguage()),
    refreshToken: () => refreshAccessToken({ silent: true }),
    isSamePerson: samePersonCheck(),
  })

/** Whether the family has accepted the assistant, and how to do so. Reads nothing while disabled. */
export function useFamilyBotConsent(enabled: boolean) {
  const reading = useQuery({
    queryKey: familyBotConsentKey,
    queryFn: AssistantProfileApi.getConsent,
    enabled,
    staleTime: FRESH_MS,
    retry: 1,
  })
  const acceptance = useMutation({
    mutationFn: accept,
    networkMode: 'always',
    onMutate: samePersonCheck,
    // The next family on this device has not accepted anything.
    onSuccess: (consent, _, isSamePerson) =>
      isSamePerson() && queryClient.setQueryData<AssistantConsent>(familyBotConsentKey, consent),
    onError: (failure) => console.warn('[consent] accept failed', consentFailureRef(failure)),
  })
  // Without a network the question waits, maybe for long.
  const isOffline = reading.isPending && reading.isPaused
  return {
    consentStatus: reading.data?.status,
    consentLoading: enabled && reading.isPending && !isOffline,
    consentError: reading.isLoadingError || isOffline,
    retryConsent: () => void reading.refetch(),
    accept: acceptance,
    acceptFailureRef: acceptance.isError ? consentFailureRef(acceptance.error) : null,
  }
}
