/*
 * Sends a practitioner's acceptance or withdrawal of consent, and puts the saved answer in the
 * query cache under the consent key.
 */
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { useWrite } from '#ui/use-write.ts'
import { practitionerAssistantApi } from './api.ts'
import {
  isPractitionerConsentValid,
  type PractitionerConsent,
  practitionerAssistantKeys,
} from './records.ts'

interface ConsentChange {
  action: 'accept' | 'withdraw'
  failed: string
  onDone?: (isWanted: boolean) => void
}

export function useConsentChange({ action, failed, onDone }: ConsentChange) {
  const { write, ...change } = useWrite<PractitionerConsent>('assistant consent', {
    failed,
    onSaved({ result, isWanted }) {
      void keepAnswer(queryClient, practitionerAssistantKeys.consent, result)
      onDone?.(isWanted)
    },
  })
  const send = () =>
    write({
      carries: action,
      second: 'nothing',
      send: () => practitionerAssistantApi.setConsent(action),
      async find() {
        const truth = await practitionerAssistantApi.getConsent()
        // Consent read back counts as the result only if its validity fits the action. After
        // 'withdraw', for instance, an acceptance of another version also fits, since it isn't
        // valid.
        return isPractitionerConsentValid(truth) === (action === 'accept') ? truth : null
      },
    })
  return { ...change, send }
}
