import { Check } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { formatToman } from '#ui/text/money.ts'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { eventPriceOf, eventSeatsLeft, holdsEventSeat, isEventFull } from '../rules/events.ts'
import { isOver, type KnownEvent } from './event-view.ts'

interface RegistrationCardProps {
  event: KnownEvent
  busy: boolean
  onUnregister: () => void
}

export function RegistrationCard({ event, busy, onUnregister }: RegistrationCardProps) {
  const { t, i18n } = useTranslation('rooms')
  const [isAsking, setAsking] = useState(false)
  const { registered, capacity, registrationCount: count = 0 } = event
  const price = eventPriceOf(event)
  const seatsLeft = eventSeatsLeft(event)
  const digits = (number: number) => localizeDigits(number, i18n.language)
  const taken =
    capacity && seatsLeft !== null
      ? t('registration.countOf', { num: digits(count), cap: digits(capacity) })
      : t('registration.count', { count, num: digits(count) })
  const left =
    seatsLeft && !registered
      ? t('registration.seatsLeft', { count: seatsLeft, num: digits(seatsLeft) })
      : null
  return (
    <Card data-testid="registration-card" className="flex flex-col items-start gap-2">
      <SectionTitle className="text-body">{t('registration.cardTitle')}</SectionTitle>
      <div className="flex flex-wrap gap-1.5">
        {registered ? (
          <Badge tone="sage" icon={<Check />}>
            {t('registration.stateRegistered')}
          </Badge>
        ) : (
          <Badge tone="muted">{t('registration.stateNot')}</Badge>
        )}
        <Badge>{price > 0 ? formatToman(price, i18n.language) : t('eventsTab.free')}</Badge>
      </div>
      <MutedText>
        <DotJoined parts={[taken, left]} />
      </MutedText>
      {registered && !isOver(event) && (
        <p className="text-small">{t('registration.stateRegisteredSub')}</p>
      )}
      {!registered && !isOver(event) && isEventFull(event) && (
        <p className="text-small font-medium">{t('registration.full')}</p>
      )}
      {!registered && !busy && !isOver(event) && price > 0 && holdsEventSeat(event) && (
        <p className="text-small">{t('registration.held')}</p>
      )}
      {registered && !isOver(event) && (
        <AppButton
          variant="text"
          size="sm"
          className="-ms-3.5"
          busy={busy}
          onClick={() => setAsking(true)}
        >
          {t('registration.ctaUnregister')}
        </AppButton>
      )}
      <ConfirmSheet
        open={isAsking}
        onOpenChange={setAsking}
        title={t('registration.unregisterTitle')}
        description={t(
          price > 0 ? 'registration.unregisterBodyPaid' : 'registration.unregisterBody',
        )}
        confirmLabel={t('registration.unregisterCta')}
        cancelLabel={t('registration.keep')}
        confirmDisabled={busy}
        onConfirm={() => {
          setAsking(false)
          onUnregister()
        }}
      />
    </Card>
  )
}
