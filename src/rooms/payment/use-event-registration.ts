import { useMutation } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { statusOf } from '#core/http/failure.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { eventsApi, eventsApiError } from '../api/events-api.ts'
import { EVENTS_QUERY_KEYS, ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { eventDenialKey } from '../rules/denials.ts'
import { openPaymentUrl, PaymentRequired } from './hand-off.ts'
import '../texts.ts'

function refresh(roomId?: string): void {
  const ofRoom = roomId ? [ROOMS_QUERY_KEYS.events(roomId), ROOMS_QUERY_KEYS.preview(roomId)] : []
  for (const queryKey of [EVENTS_QUERY_KEYS.all, ...ofRoom, ROOMS_QUERY_KEYS.list]) {
    void queryClient.invalidateQueries({ queryKey })
  }
}

/** Offline it must fail now, and not lead to the bank when the line is back. */
function useOperation(mutationFn: () => Promise<void>) {
  return useMutation({ mutationFn, networkMode: 'always' })
}

/** Registering for one public event. Nobody is told "registered" unless the service said so. */
export function useEventRegistration(eventId: string, roomId?: string) {
  const { t } = useTranslation('rooms')

  /** Also a refusal, or no answer, may mean that what is shown is out of date. */
  async function change(registered: boolean, onFailure: (error: unknown) => void): Promise<void> {
    const isSamePerson = samePersonCheck()
    try {
      const result = await eventsApi[registered ? 'register' : 'unregister'](eventId)
      if (result.registered !== registered) throw new Error('The registration is as it was')
      if (!isSamePerson()) return
      toast.success(
        t(registered ? 'registration.registeredToast' : 'registration.unregisteredToast'),
      )
      refresh(roomId)
    } catch (error) {
      if (!isSamePerson()) return
      if (statusOf(error) !== 402) refresh(roomId)
      onFailure(error)
    }
  }

  function sayWhy(title: string, error: unknown): void {
    const { code, message } = eventsApiError(error)
    const key = eventDenialKey(code)
    toast.error(title, { description: key ? t(key) : message })
  }

  const register = useOperation(() =>
    change(true, (error) => {
      const payment = PaymentRequired(error)
      if (payment) openPaymentUrl(payment.paymentUrl)
      else sayWhy(t('registration.failed'), error)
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
