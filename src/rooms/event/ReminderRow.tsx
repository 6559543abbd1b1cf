import { useMutation } from '@tanstack/react-query'
import { Bell } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { roomsErrorOf } from '#core/records/room.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { toast } from '#ui/toast.ts'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { roomsApi } from '../api/rooms-api.ts'

interface ReminderRowProps {
  roomId: string
  eventId: string
  isSet: boolean
}

export function ReminderRow({ roomId, eventId, isSet }: ReminderRowProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'eventDetails' })

  async function change(enabled: boolean): Promise<void> {
    const isSamePerson = samePersonCheck()
    try {
      const { reminderSet } = await roomsApi.setReminder(roomId, eventId, enabled)
      if (isSamePerson()) toast.success(t(reminderSet ? 'remindOnToast' : 'remindOffToast'))
    } catch (error) {
      if (isSamePerson())
        toast.error(t('remindFailed'), { description: roomsErrorOf(error).message })
    }
    // The banner of a pinned event reads its reminder from the room's preview.
    void queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.preview(roomId) })
    await queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.events(roomId) })
  }
  const { mutate, isPending } = useMutation({ mutationFn: change, networkMode: 'always' })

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
            aria-disabled={isPending}
            className="aria-disabled:opacity-45"
            onChange={(enabled) => isPending || mutate(enabled)}
          />
        }
      />
    </ListGroup>
  )
}
