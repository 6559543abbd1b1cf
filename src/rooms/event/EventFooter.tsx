import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryClient } from '#core/cache/query-client.ts'
import { roomsErrorOf } from '#core/records/room.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { ScreenFooter } from '#ui/screen/ScreenFooter.tsx'
import { formatToman } from '#ui/text/money.ts'
import { EVENTS_QUERY_KEYS, ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { roomPaths } from '../rules/addresses.ts'
import { eventPriceOf, isEventFull } from '../rules/events.ts'
import { withReason } from '../rules/labels.ts'
import { useRoomWrite } from '../use-room-write.ts'
import { canStartEvent, type KnownEvent, mainActionOf } from './event-view.ts'
import { RegisterButton } from './RegisterButton.tsx'

interface EventFooterProps {
  event: KnownEvent
  roomId: string
  myRole: string | null | undefined
  now: number
  /** A registration, its payment or its cancellation is under way. */
  busy: boolean
  toldPrice: number | undefined
  onRegister: (priceToman: number) => void
  onWatch: () => void
}

export function EventFooter(props: EventFooterProps) {
  const { event, roomId, now } = props
  const { t, i18n } = useTranslation('rooms')
  const navigate = useNavigate()
  const toStage = () => void navigate(roomPaths.live(roomId, event.eventId))
  const starting = useRoomWrite(`event ${event.eventId} start`, { onDone: toStage })
  const action = mainActionOf(event, now)
  const offersStart = starting.isBusy || canStartEvent(event, props.myRole)
  if (!action && !offersStart) return null

  const readEvent = () =>
    queryClient.fetchQuery({
      queryKey: ROOMS_QUERY_KEYS.event(roomId, event.eventId),
      queryFn: () => roomsApi.event(roomId, event.eventId),
      staleTime: 0,
    })
  const start = () =>
    void starting.write({
      carries: 'start',
      failed: (failure) => withReason(t('eventDetails.startFailed'), roomsErrorOf(failure).message),
      // The stage believes what was read last.
      send: () => roomsApi.eventLifecycle(roomId, event.eventId, 'start').then(readEvent),
      // Another host may have been quicker, which is as good.
      find: async () => (await readEvent()).status === 'live',
      refresh() {
        void queryClient.invalidateQueries({ queryKey: EVENTS_QUERY_KEYS.all })
        return queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.events(roomId) })
      },
    })

  const isFull = isEventFull(event, now)
  const price = eventPriceOf(event)
  const registerLabel =
    price > 0
      ? t('registration.ctaRegisterPaid', { amount: formatToman(price, i18n.language) })
      : t('registration.ctaRegister')
  const main = { variant: 'primary', size: 'lg', block: true } as const
  return (
    <ScreenFooter>
      <PinnedFooter>
        <div className="flex flex-col gap-2">
          {offersStart && (
            <AppButton {...main} variant="brand" busy={starting.isBusy} onClick={start}>
              {t(starting.isBusy ? 'eventDetails.starting' : 'eventDetails.ctaStart')}
            </AppButton>
          )}
          {action === 'register' && (
            <RegisterButton
              {...main}
              event={event}
              busy={props.busy}
              value={props.toldPrice}
              disabled={isFull}
              onRegister={props.onRegister}
            >
              {isFull ? t('eventsTab.ctaFull') : registerLabel}
            </RegisterButton>
          )}
          {action === 'join' && !starting.isBusy && (
            <AppButton {...main} onClick={toStage}>
              {t('eventDetails.ctaJoin')}
            </AppButton>
          )}
          {action === 'watch' && (
            <AppButton {...main} onClick={props.onWatch}>
              {t('eventDetails.ctaWatch')}
            </AppButton>
          )}
          {action === 'view' && <SoonNote />}
        </div>
      </PinnedFooter>
    </ScreenFooter>
  )
}

function SoonNote() {
  const { t } = useTranslation('rooms', { keyPrefix: 'eventDetails' })
  const { t: common } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  return (
    <>
      <AppButton size="lg" block onClick={() => setOpen(true)}>
        {t('ctaView')}
      </AppButton>
      {isOpen && (
        <DetailSheet title={t('soonNoteTitle')} status={t('soonNoteBody')} onClose={close}>
          <AppButton variant="brand" size="lg" block onClick={close}>
            {common('actions.close')}
          </AppButton>
        </DetailSheet>
      )}
    </>
  )
}
