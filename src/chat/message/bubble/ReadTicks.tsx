/*
 * Maps the state of a message to an icon, a colour and a label for screen readers. `delivered` and
 * `seen` share their icon, so only colour and label tell them apart.
 */
import { Check, CheckCheck, Clock } from 'lucide-react'
import { useTranslation } from 'react-i18next'

/**
 * The keys also type `status` and end the translation key: a new state needs a text under
 * `message.status` too.
 */
const TICKS = {
  sending: { Icon: Clock, colour: '' },
  sent: { Icon: Check, colour: '' },
  delivered: { Icon: CheckCheck, colour: 'text-own-delivered' },
  seen: { Icon: CheckCheck, colour: 'text-own-seen' },
}

/** How far an own message has come. */
export function ReadTicks({ status }: { status: keyof typeof TICKS }) {
  const { t } = useTranslation('chat')
  const { Icon, colour } = TICKS[status]
  return (
    <Icon
      role="img"
      aria-label={t(`message.status.${status}`)}
      size={16}
      className={`flex-none [stroke-width:2] ${colour}`}
    />
  )
}
