import { ChevronRight, Pin } from 'lucide-react'
import { useState } from 'react'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import type { RoomPin } from '../api/records.ts'
import { useRoomText } from '../manage/RoomManageUiParts.tsx'
import { pinPreviewText } from '../rules/labels.ts'

interface PinnedBarProps {
  pins: readonly RoomPin[]
  onChoose: (pin: RoomPin) => void
}

/** How many messages are pinned, and the sheet that lists them. */
export function PinnedBar({ pins, onChoose }: PinnedBarProps) {
  const { t, day, digits } = useRoomText()
  const [isOpen, setOpen] = useState(false)
  const pinnedBy = ({ byName, byUid }: RoomPin) =>
    t('pinnedBar.pinnedBy', { name: isolated(displayNameFor({ name: byName, userId: byUid })) })
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        onClick={() => setOpen(true)}
        className="flex min-h-tap w-full items-center gap-2 bg-honey-wash px-gutter text-small font-semibold text-honey-deep -outline-offset-2"
      >
        <Pin aria-hidden="true" size={18} />
        {t('pinnedBar.label')} <Badge tone="honey">{digits(pins.length)}</Badge>
        <ChevronRight aria-hidden="true" size={18} className="ms-auto rtl:-scale-x-100" />
      </button>
      {isOpen && (
        <DetailSheet title={t('pinnedBar.sheetTitle')} onClose={() => setOpen(false)}>
          <ListGroup>
            {pins.map((pin) => (
              <ListRow
                key={pin.messageId}
                wrap
                title={
                  <bdi className="line-clamp-2">
                    <Dialled text={pinPreviewText(pin, t)} />
                  </bdi>
                }
                caption={<DotJoined parts={[pinnedBy(pin), day(pin.at)]} />}
                onClick={() => {
                  setOpen(false)
                  onChoose(pin)
                }}
              />
            ))}
          </ListGroup>
        </DetailSheet>
      )}
    </>
  )
}
