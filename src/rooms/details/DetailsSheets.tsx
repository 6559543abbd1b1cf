import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryClient } from '#core/cache/query-client.ts'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import type { RoomPreview } from '../api/records.ts'
import { roomChoices } from '../room/choices.ts'
import { leaving, membershipOf } from '../room/membership.ts'
import { RuleList } from '../room/RuleList.tsx'
import { roomPaths, roomShareDisplayUrl, roomShareUrl } from '../rules/addresses.ts'
import { roomFailure } from '../rules/labels.ts'
import { ShareLinkSheet } from '../share/ShareLinkSheet.tsx'
import { useRoomWrite } from '../use-room-write.ts'
import { MembersSheet } from './MembersSheet.tsx'

const SHEETS = {
  share: ShareSheet,
  notifications: NotificationsSheet,
  members: MembersSheet,
  rules: RulesSheet,
  leave: LeaveConfirm,
}

export type DetailsSheet = keyof typeof SHEETS

interface SheetProps {
  roomId: string
  room: RoomPreview
  onClose: () => void
}

export function DetailsSheets({ sheet, ...props }: SheetProps & { sheet: DetailsSheet | null }) {
  const Sheet = sheet && SHEETS[sheet]
  return Sheet && <Sheet {...props} />
}

function ShareSheet({ roomId, onClose }: SheetProps) {
  return (
    <ShareLinkSheet
      texts="share"
      url={roomShareUrl(roomId)}
      displayUrl={roomShareDisplayUrl(roomId)}
      onClose={onClose}
    />
  )
}

function NotificationsSheet({ roomId, room, onClose }: SheetProps) {
  const { t } = useTranslation('rooms')
  const id = useId()
  const { isStill, write } = useRoomWrite(`room ${roomId} choices`)
  const change = (to: Parameters<typeof roomChoices.notifications>[1]) =>
    void write({
      ...roomChoices.notifications(roomId, to),
      failed: roomFailure(t, t('room.muteFailed')),
      // The room's page believes the level in the member's own state before the preview's.
      refresh: () =>
        Promise.all(
          [ROOMS_QUERY_KEYS.preview(roomId), ROOMS_QUERY_KEYS.me(roomId)].map((queryKey) =>
            queryClient.invalidateQueries({ queryKey }),
          ),
        ),
    })
  return (
    <DetailSheet title={<span id={id}>{t('details.notifTitle')}</span>} onClose={onClose}>
      {/* Not `disabled`: the arrow keys choose as they go, and would lose their place at each step. */}
      <fieldset aria-disabled={isStill} className="space-y-3 aria-disabled:opacity-60">
        <ChoiceList
          labelledBy={id}
          choices={[
            { value: 'all', title: t('details.notifAll') },
            {
              value: 'mentions',
              title: t('details.notifMentions'),
              caption: t('details.notifMentionsSub'),
            },
            { value: 'muted', title: t('details.notifMuted'), caption: t('details.notifMutedSub') },
          ]}
          chosen={room.notifyLevel}
          onChoose={(level) => change({ level })}
        />
        <ListGroup>
          <ListRow
            wrap
            title={t('details.notifEvents')}
            caption={t('details.notifEventsSub')}
            trailing={
              <ToggleSwitch
                label={t('details.notifEvents')}
                checked={room.eventNotify}
                onChange={(events) => change({ events })}
              />
            }
          />
        </ListGroup>
      </fieldset>
      <MutedText className="mt-3">{t('details.notifNote')}</MutedText>
    </DetailSheet>
  )
}

function RulesSheet({ room, onClose }: SheetProps) {
  const { t } = useTranslation('rooms')
  return (
    <DetailSheet title={t('details.rulesRow')} status={t('details.rulesMeta')} onClose={onClose}>
      {room.rules.length === 0 ? (
        <p className="text-text-secondary">{t('details.noRules')}</p>
      ) : (
        <RuleList rules={room.rules} />
      )}
    </DetailSheet>
  )
}

const LEAVING = {
  public: 'details.leaveBodyPublic',
  event: 'details.leaveBodyPublic',
  paid: 'details.leaveBodyPaid',
  center: 'details.leaveBodyCenter',
} as const

function LeaveConfirm({ roomId, room, onClose }: SheetProps) {
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const { isStill, isUnsure, carries, problem, write } = useRoomWrite(membershipOf(roomId), {
    hasPlace: true,
    onDone() {
      onClose()
      void navigate(roomPaths.directory)
    },
  })
  const leave = leaving(roomId, t)
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      title={t('details.leaveTitlePublic')}
      description={t(LEAVING[room.visibility])}
      confirmLabel={t('room.leaveConfirm')}
      cancelLabel={t('room.stay')}
      busy={isStill}
      error={carries === leave.carries && problem}
      isUnsure={isUnsure}
      onConfirm={() =>
        void write({
          ...leave,
          refresh: () => queryClient.invalidateQueries({ queryKey: ROOMS_QUERY_KEYS.all }),
        })
      }
    />
  )
}
