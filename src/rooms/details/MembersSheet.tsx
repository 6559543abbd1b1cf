import { useQuery } from '@tanstack/react-query'
import { useVirtualizer } from '@tanstack/react-virtual'
import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { RoomMemberProfileSheet } from '#chat/screens.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import type { RoomMember, RoomPreview } from '../api/records.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { Loaded } from '../manage/Loaded.tsx'
import { EmptyText, InitialAvatar, MemberName } from '../manage/RoomManageUiParts.tsx'
import { type RoomTint, roomTint } from '../rules/rooms.ts'

interface MembersSheetProps {
  roomId: string
  room: RoomPreview
  onClose: () => void
}

export function MembersSheet({ roomId, room, onClose }: MembersSheetProps) {
  const { t } = useTranslation(['rooms', 'common'])
  const [search, setSearch] = useState('')
  const [chosen, setChosen] = useState<RoomMember | null>(null)
  const read = useQuery({
    queryKey: ROOMS_QUERY_KEYS.members(roomId, search),
    queryFn: ({ signal }) => roomsApi.members(roomId, { search }, signal),
    enabled: room.isMember,
    staleTime: 0,
  })
  const isSearching = search.trim() !== ''
  return (
    <DetailSheet tall title={t('details.membersCard')} onClose={onClose}>
      {room.isMember ? (
        <div className="flex h-full flex-col gap-2">
          <SearchInput
            aria-label={t('details.memberSearch')}
            placeholder={t('details.memberSearch')}
            clearLabel={t('common:actions.clearSearch')}
            className="flex-none"
            value={search}
            onChange={setSearch}
          />
          <Loaded read={read} lines={2}>
            {({ members }) =>
              isSearching && members.length === 0 ? (
                <EmptyText>{t('details.membersNoResults', { query: isolated(search) })}</EmptyText>
              ) : (
                <MemberList
                  key={search}
                  members={members}
                  byRank={!isSearching}
                  tint={roomTint(roomId)}
                  onOpen={setChosen}
                />
              )
            }
          </Loaded>
        </div>
      ) : (
        <EmptyText>{t('details.membersAfterJoin')}</EmptyText>
      )}
      <RoomMemberProfileSheet
        open={chosen !== null}
        onOpenChange={() => setChosen(null)}
        member={chosen && { userId: chosen.userId, name: chosen.displayName, role: chosen.role }}
        onBeforeNavigate={onClose}
      />
    </DetailSheet>
  )
}

type Line = RoomMember | 'details.secTeam' | 'details.secMembers'

function underHeadings(members: RoomMember[]): Line[] {
  const team = members.filter(({ role }) => role)
  const others: Line[] = ['details.secMembers', ...members.filter(({ role }) => !role)]
  return team.length > 0 ? ['details.secTeam', ...team, ...others] : others
}

const ROW_HEIGHT = 60

interface RowProps {
  tint: RoomTint
  onOpen: (member: RoomMember) => void
}

/** Draws only the members in sight: the service sends all at once, and a room may have thousands. */
function MemberList({
  members,
  byRank,
  ...row
}: RowProps & { members: RoomMember[]; byRank: boolean }) {
  const { t } = useTranslation('rooms')
  const [scroller, setScroller] = useState<HTMLDivElement | null>(null)
  const lines = useMemo(() => (byRank ? underHeadings(members) : members), [byRank, members])
  const virtualizer = useVirtualizer({
    count: lines.length,
    getScrollElement: () => scroller,
    estimateSize: () => ROW_HEIGHT,
    overscan: 8,
  })
  return (
    <div ref={setScroller} className="-mx-2 min-h-0 flex-1 overflow-y-auto overscroll-contain">
      <div className="relative" style={{ height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ index, start }) => {
          const line = lines[index]
          return (
            line && (
              <div
                key={typeof line === 'string' ? line : line.userId}
                ref={virtualizer.measureElement}
                data-index={index}
                className="absolute inset-x-0"
                style={{ top: start }}
              >
                {typeof line === 'string' ? (
                  <Eyebrow as="h3" className="px-2 pb-1 pt-3">
                    {t(line)}
                  </Eyebrow>
                ) : (
                  <RoomDetailsMemberRow member={line} {...row} />
                )}
              </div>
            )
          )
        })}
      </div>
    </div>
  )
}

function RoomDetailsMemberRow({ member, tint, onOpen }: RowProps & { member: RoomMember }) {
  const name = displayNameFor({ name: member.displayName, userId: member.userId })
  return (
    <ListRow
      chevron={false}
      className="rounded-field px-2"
      leading={<InitialAvatar name={name} tint={tint} />}
      title={<MemberName name={name} role={member.role} />}
      onClick={() => onOpen(member)}
    />
  )
}
