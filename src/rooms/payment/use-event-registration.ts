import type { InfiniteData } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { changeHeld } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { PublicEvent } from '../api/event-records.ts'
import { eventsApi, eventsApiError, type PublicEventPage } from '../api/events-api.ts'
import { EVENTS_QUERY_KEYS, ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { eventDenialKey } from '../rules/denials.ts'
import { withReason } from '../rules/labels.ts'
import { priceChangeIn } from './hand-off.ts'
import { PAID, usePaidWrite } from './use-paid-write.ts'

function refresh(roomId?: string): Promise<unknown> {
  const ofRoom = roomId ? [ROOMS_QUERY_KEYS.events(roomId), ROOMS_QUERY_KEYS.preview(roomId)] : []
  return Promise.all(
    [EVENTS_QUERY_KEYS.all, ...ofRoom, ROOMS_QUERY_KEYS.list].map((queryKey) =>
      queryClient.invalidateQueries({ queryKey }),
    ),
  )
}

/** Registering for one public event. Nobody is told "registered" unless the service said so. */
export function useEventRegistration(
  eventId: string,
  roomId: string | undefined,
  onPaid?: () => void,
) {
  const { t, i18n } = useTranslation('rooms')
  const registration = usePaidWrite(`event ${eventId} registration`, (carries) => {
    if (carries === PAID) onPaid?.()
  })

  const change = (registered: boolean) => ({
    carries: registered,
    done: t(registered ? 'registration.registeredToast' : 'registration.unregisteredToast'),
    failed(failure: unknown) {
      const priceChange = priceChangeIn(failure, t, i18n.language)
      if (priceChange) return priceChange
      const { code, message } = eventsApiError(failure)
      const key = eventDenialKey(code)
      const title = t(registered ? 'registration.failed' : 'registration.unregisterFailed')
      return withReason(title, key ? t(key) : message)
    },
    async send() {
      const answer = await eventsApi[registered ? 'register' : 'unregister'](eventId)
      // A registration may wait for something, and come about later.
      if (answer.registered !== registered) throw new Error('The service has not done it yet')
      // Who has just paid would be offered to pay again, should the next read fail.
      const show = (held: PublicEvent) =>
        held.eventId === eventId ? { ...held, registered } : held
      await changeHeld(queryClient, EVENTS_QUERY_KEYS.one(eventId), show)
      await changeHeld<InfiniteData<PublicEventPage>>(
        queryClient,
        EVENTS_QUERY_KEYS.public,
        ({ pages, ...list }) => ({
          ...list,
          pages: pages.map((page) => ({ ...page, events: page.events.map(show) })),
        }),
      )
    },
    find: async () => (await eventsApi.get(eventId)).registered === registered,
    // Busy until the page shows it, or who has just paid would be offered to pay again.
    refresh: () => refresh(roomId),
  })

  return {
    register: (priceToman: number) => void registration.ask({ ...change(true), priceToman }),
    completeAfterPayment: () => registration.complete(change(true)),
    unregister: () => void registration.write(change(false)),
    busy: registration.isBusy,
    toldPrice: registration.toldPrice,
  }
}
