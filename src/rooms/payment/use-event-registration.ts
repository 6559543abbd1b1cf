import { useMutation } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { statusOf } from '#core/http/failure.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { checkedWrite } from '#lib/checked-write.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { eventsApi, eventsApiError } from '../api/events-api.ts'
import { EVENTS_QUERY_KEYS, ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { gotNoAnswer } from '../api/requests.ts'
import { eventDenialKey } from '../rules/denials.ts'
import { openPaymentUrl, PaymentRequired } from './hand-off.ts'
import '../texts.ts'

function refresh(roomId?: string): Promise<unknown> {
  const ofRoom = roomId ? [ROOMS_QUERY_KEYS.events(roomId), ROOMS_QUERY_KEYS.preview(roomId)] : []
  return Promise.all(
    [EVENTS_QUERY_KEYS.all, ...ofRoom, ROOMS_QUERY_KEYS.list].map((queryKey) =>
      queryClient.invalidateQueries({ queryKey }),
    ),
  )
}

/** Offline it must fail now, and not lead to the bank when the line is back. */
function useOperation(mutationFn: () => Promise<void>) {
  return useMutation({ mutationFn, networkMode: 'always' })
}

/** Registering for one public event. Nobody is told "registered" unless the service said so. */
export function useEventRegistration(eventId: string, roomId?: string) {
  const { t } = useTranslation('rooms')
  const isShown = useIsShown()

  async function change(registered: boolean, onFailure: (error: unknown) => void): Promise<void> {
    const isSamePerson = samePersonCheck()
    const outcome = await checkedWrite(
      { isInDoubt: false, isSamePerson },
      async () =>
        (await eventsApi[registered ? 'register' : 'unregister'](eventId)).registered ===
        registered,
      async () => (await eventsApi.get(eventId)).registered === registered || null,
      gotNoAnswer,
    )
    if (!isSamePerson()) return
    if (outcome.kind === 'saved' && outcome.result) {
      toast.success(
        t(registered ? 'registration.registeredToast' : 'registration.unregisteredToast'),
      )
      // Busy until the page shows it, or who has just paid would be offered to pay again.
      await refresh(roomId)
      return
    }
    const failure = outcome.kind === 'saved' ? null : outcome.failure
    // Also a refusal may mean that what is shown is out of date.
    if (statusOf(failure) !== 402) void refresh(roomId)
    onFailure(failure)
  }

  function sayWhy(title: string, error: unknown): void {
    const { code, message } = eventsApiError(error)
    const key = eventDenialKey(code)
    toast.error(title, { description: key ? t(key) : message })
  }

  const register = useOperation(() =>
    change(true, (error) => {
      const payment = PaymentRequired(error)
      if (!payment) sayWhy(t('registration.failed'), error)
      // Who has moved on may be writing by now, and is not pulled away to the bank.
      else if (isShown.current) openPaymentUrl(payment.paymentUrl)
    }),
  )
  const complete = useOperation(() =>
    change(true, (error) => {
      // The bank's own word may reach the service before its customer is back.
      const denial = eventDenialKey(eventsApiError(error).code)
      if (denial !== 'eventDenial.already_registered') throw error
      toast.success(t('registration.registeredToast'))
    }),
  )
  const unregister = useOperation(() =>
    change(false, (error) => sayWhy(t('registration.unregisterFailed'), error)),
  )

  return {
    register: () => register.mutate(),
    /** For `usePaymentReturn`: its failures are the caller's. */
    completeAfterPayment: () => complete.mutateAsync(),
    unregister: () => unregister.mutate(),
    busy: register.isPending || complete.isPending || unregister.isPending,
  }
}
