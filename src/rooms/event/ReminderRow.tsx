import { Bell } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { roomsErrorOf } from '#core/records/room.ts'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { roomChoices } from '../room/choices.ts'
import { withReason } from '../rules/labels.ts'
import { useRoomWrite } from '../use-room-write.ts'

interface ReminderRowProps {
  roomId: string
  eventId: string
  isSet: boolean
}

export function ReminderRow({ roomId, eventId, isSet }: ReminderRowProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'eventDetails' })

  const { isStill, write } = useRoomWrite(`room ${roomId} choices`)

  const change = (enabled: boolean) =>
    void write({
      ...roomChoices.reminder(roomId, eventId, enabled),
      done(answer) {
        const isOn = answer === true ? enabled : answer.reminderSet
        return t(isOn ? 'remindOnToast' : 'remindOffToast')
      },
      failed: (failure) => withReason(t('remindFailed'), roomsErrorOf(failure).message),
      refresh() {
        // The banner of a pinned event reads its reminder from the room's preview.
        void queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.preview(roomId) })
        return queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.events(roomId) })
      },
    })

  return (
    <ListGroup>
      <ListRow
        wrap
        icon={<Bell />}
        title={t('remindMe')}
        caption={t(isSet ? 'remindOnSub' : 'remindOffSub')}
        trailing={
          <ToggleSwitch
            label={t('remindMe')}
            checked={isSet}
            // Not `disabled`, or the keyboard would lose its place.
            aria-disabled={isStill}
            className="aria-disabled:opacity-45"
            onChange={change}
          />
        }
      />
    </ListGroup>
  )
}
