import { useState } from 'react'
import { AppButton, type AppButtonProps } from '#ui/controls/AppButton.tsx'
import type { PublicEvent } from '../api/event-records.ts'
import { PaidEventConfirmSheet } from '../payment/PaidEventConfirmSheet.tsx'
import { eventPriceOf, holdsEventSeat, isPaidEvent } from '../rules/events.ts'

interface RegisterButtonProps extends AppButtonProps {
  event: Partial<PublicEvent>
  busy: boolean
  onRegister: (priceToman: number) => void
}

/** Registers at once where that is free, and asks first where it leads to the bank. */
export function RegisterButton({ event, onRegister, ...button }: RegisterButtonProps) {
  const [isAsking, setAsking] = useState(false)
  const isPaid = isPaidEvent(event)
  const price = eventPriceOf(event)
  return (
    <>
      <AppButton {...button} onClick={() => (isPaid ? setAsking(true) : onRegister(price))} />
      {isPaid && (
        <PaidEventConfirmSheet
          open={isAsking}
          priceToman={price}
          isHeld={holdsEventSeat(event)}
          busy={button.busy}
          onConfirm={() => {
            setAsking(false)
            onRegister(price)
          }}
          onCancel={() => setAsking(false)}
        />
      )}
    </>
  )
}
