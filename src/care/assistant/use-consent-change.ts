import { useMutation } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { statusOf } from '#core/http/failure.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { practitionerAssistantApi } from './api.ts'
import { isPractitionerConsentValid, practitionerAssistantKeys } from './records.ts'

type ConsentAction = 'accept' | 'withdraw'

async function changeConsent(action: ConsentAction): Promise<void> {
  const isSamePerson = samePersonCheck()
  const consent = await practitionerAssistantApi.setConsent(action).catch(async (failure) => {
    if (statusOf(failure) !== null || !isSamePerson()) throw failure
    // Only the answer may have been lost.
    const truth = await practitionerAssistantApi.getConsent()
    if (isPractitionerConsentValid(truth) !== (action === 'accept')) throw failure
    return truth
  })
  if (!isSamePerson()) return
  const queryKey = practitionerAssistantKeys.consent
  // A read that is still on its way would bring back what was before.
  void queryClient.cancelQueries({ queryKey })
  queryClient.setQueryData(queryKey, consent)
}

export function useConsentChange(action: ConsentAction) {
  return useMutation({ mutationFn: () => changeConsent(action), networkMode: 'always' })
}
