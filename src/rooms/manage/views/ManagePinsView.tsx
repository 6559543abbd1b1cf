/*
 * Lists the pinned messages of a room, says how many of the allowed pins are in use, and lets
 * staff take each one down. The list comes from the staff read and the limit from the room's
 * preview, two separate queries of which either may arrive first. Each row has an `UnpinButton`
 * with a write of its own.
 */
import { useQuery } from '@tanstack/react-query'
import { Pin } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { ROOMS_QUERY_KEYS } from '../../api/keys.ts'
import { DEFAULT_PIN_LIMIT } from '../../api/records.ts'
import { roomsApi } from '../../api/rooms-api.ts'
import { roomManageApi } from '../api.ts'
import { roomRoleLabel } from '../labels.ts'
import { useRoomText } from '../RoomManageUiParts.tsx'
import { useStaffRead } from '../reads.ts'
import { useStaffWrite } from '../use-staff-write.ts'
import { RowButton, Rows } from './RowParts.tsx'
import type { ViewProps } from './view-props.ts'

export function ManagePinsView({ roomId }: ViewProps) {
  const { t, digits, stamp } = useRoomText()
  const read = useStaffRead(roomId, ['pins'], roomManageApi.pins)
  // The preview is read just for `pinLimit`; until it arrives, or if it names none,
  // `DEFAULT_PIN_LIMIT` is shown.
  const { data: room } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.preview(roomId),
    queryFn: () => roomsApi.preview(roomId),
  })
  // Counts as 0 while there is no data yet, so the line above the list can be drawn from the
  // start.
  const count = read.data?.length ?? 0
  return (
    <>
      <MutedText className="mx-2">
        {t('manage.pins.used', {
          n: digits(count),
          limit: digits(room?.pinLimit ?? DEFAULT_PIN_LIMIT),
        })}
      </MutedText>
      <Rows read={read} empty={t('manage.pins.empty')}>
        {({ messageId, byName, byUid, byRole, at }) => {
          // A name may run in the other direction than the sentence around it, so it is isolated
          // before it goes into the translation.
          const name = isolated(displayNameFor({ name: byName, userId: byUid }))
          return (
            <ListRow
              key={messageId}
              wrap
              icon={<Pin />}
              tileTone="honey"
              title={
                <DotJoined parts={[t('manage.pins.by', { name }), roomRoleLabel(t, byRole)]} />
              }
              caption={
                <DotJoined
                  parts={[
                    stamp(at),
                    <bdi
                      key="id"
                      dir="ltr"
                      className="inline-block max-w-full truncate align-bottom"
                    >
                      {messageId}
                    </bdi>,
                  ]}
                />
              }
              trailing={<UnpinButton roomId={roomId} messageId={messageId} about={stamp(at)} />}
            />
          )
        }}
      </Rows>
    </>
  )
}

interface UnpinButtonProps {
  roomId: string
  messageId: string
  about: string
}

function UnpinButton({ roomId, messageId, about }: UnpinButtonProps) {
  const { t } = useTranslation('rooms')
  // The record is named after the message, so a write under way disables this button and leaves
  // those of other pins usable.
  const { isStill, write } = useStaffWrite(roomId, `pin ${messageId}`)
  return (
    <RowButton
      about={about}
      disabled={isStill}
      onClick={() => {
        void write({
          carries: messageId,
          done: t('manage.pins.unpinToast'),
          send: () => roomManageApi.unpin(roomId, messageId),
          // Asks for the pins again and answers true once none has this message; an empty list
          // passes too, as it must when the last pin is gone.
          find: async () =>
            (await roomManageApi.pins(roomId)).every((pin) => pin.messageId !== messageId),
        })
      }}
    >
      {t('manage.pins.unpin')}
    </RowButton>
  )
}
