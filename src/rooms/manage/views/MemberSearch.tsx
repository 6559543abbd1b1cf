import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { Loaded, MorePages } from '../Loaded.tsx'
import { EmptyText } from '../RoomManageUiParts.tsx'
import { useMemberPages } from '../reads.ts'
import type { ManageMember } from '../records.ts'

interface MemberSearchProps {
  roomId: string
  withoutStaff?: boolean
  empty: string
  row: (member: ManageMember) => ReactNode
}

/** A room's members, a page at a time, below a field that searches them. */
export function MemberSearch({ roomId, withoutStaff = false, empty, row }: MemberSearchProps) {
  const { t } = useTranslation(['rooms', 'common'])
  const [search, setSearch] = useState('')
  const read = useMemberPages(roomId, search)
  return (
    <div className="flex flex-col gap-3">
      <SearchInput
        aria-label={t('manage.members.search')}
        placeholder={t('manage.members.search')}
        clearLabel={t('common:actions.clearSearch')}
        value={search}
        onChange={setSearch}
      />
      <Loaded read={read} lines={3}>
        {(members) => {
          const shown = withoutStaff ? members.filter(({ role }) => !role) : members
          if (shown.length === 0) return <EmptyText>{empty}</EmptyText>
          return <ListGroup variant="list">{shown.map(row)}</ListGroup>
        }}
      </Loaded>
      <MorePages read={read}>{t('manage.members.loadMore')}</MorePages>
    </div>
  )
}
