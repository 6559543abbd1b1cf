/*
 * Draws the staff console of one room under a single address, keeping the open section in
 * component state rather than in the URL. The overview read supplies the viewer's role, which
 * decides both whether the page may stay and which sections can be shown. A refused first read or
 * a lost staff role redirects to the room; otherwise the body holds the overview, whose entries
 * pick a section, or the picked view.
 */
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Navigate, useNavigate, useParams } from 'react-router'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { toast } from '#ui/toast.ts'
import { isRefusal } from '../api/requests.ts'
import { roomPaths } from '../rules/addresses.ts'
import { roomTint } from '../rules/rooms.ts'
import { manageApiError } from './api.ts'
import { Loaded } from './Loaded.tsx'
import { useOverview } from './reads.ts'
import { MANAGE_SECTION_TITLES, type ManageSection } from './tables.ts'
import { ManageMembersView } from './views/ManageMembersView.tsx'
import { ManageOverviewView, sectionsFor } from './views/ManageOverviewView.tsx'
import { ManagePinsView } from './views/ManagePinsView.tsx'
import { ModerationHistoryView } from './views/ModerationHistoryView.tsx'
import { ReportsQueueView } from './views/ReportsQueueView.tsx'
import { RoomControlsView } from './views/RoomControlsView.tsx'
import { RoomRolesView } from './views/RoomRolesView.tsx'
import { BannedMembersView, RestrictedMembersView } from './views/SanctionLists.tsx'
import './texts.ts'

/**
 * Each view is drawn with the same three props, `roomId`, `myRole` and `tint`, so a new section
 * needs an entry here and no branch in the page.
 */
const VIEWS = {
  members: ManageMembersView,
  reports: ReportsQueueView,
  restricted: RestrictedMembersView,
  banned: BannedMembersView,
  controls: RoomControlsView,
  pins: ManagePinsView,
  roles: RoomRolesView,
  history: ModerationHistoryView,
}

/** Where the staff of a room keep it safe. */
export function RoomManagePage() {
  const { roomId = '' } = useParams()
  // The key remounts the console when the room changes, so a section picked in one room doesn't
  // stay open in the next.
  return <StaffConsole key={roomId} roomId={roomId} />
}

function StaffConsole({ roomId }: { roomId: string }) {
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const overview = useOverview(roomId)
  // This is only the wish: `section` below checks it against the current role on each render. A
  // pick that the role doesn't cover shows the overview, and would show its view again if the role
  // came back.
  const [chosen, setChosen] = useState<ManageSection | null>(null)
  // A co-host may be made a moderator while a view is open.
  const section = sectionsFor(overview.data?.myRole).find((each) => each === chosen) ?? null
  const body = useStartAtTop(section)

  // A refusal counts here only while nothing has loaded. If a later read fails, the console stays
  // up with the data it has, unless the code is NOT_ROOM_STAFF, which redirects either way.
  const isGone = !overview.data && isRefusal(overview.error)
  const isNoStaff = manageApiError(overview.error).code === 'NOT_ROOM_STAFF'
  // The page goes with whatever was open on it, and would not say why.
  const wasStaff = isNoStaff && overview.data !== undefined
  // The effect has to stand above the early return, as hooks must run in the same order on each
  // render. Somebody who never saw the console is redirected without the toast, because `wasStaff`
  // needs loaded data.
  useEffect(() => {
    if (wasStaff) toast.warning(t('manage.noLongerStaff'), { id: `staff of ${roomId}` })
  }, [wasStaff, roomId, t])
  if (isGone || isNoStaff) {
    // With `replace`, the back button doesn't lead into the console again, which would only
    // redirect once more.
    return <Navigate to={roomPaths.room(roomId)} replace />
  }
  const title = t(section ? MANAGE_SECTION_TITLES[section] : 'manage.title')
  const View = section && VIEWS[section]
  return (
    <main className="mx-auto w-full max-w-[40rem]">
      <ScreenHeader
        title={title}
        backLabel={t('manage.back')}
        onBack={() => (section ? setChosen(null) : void navigate(roomPaths.details(roomId)))}
      />
      <section
        ref={body}
        aria-label={title}
        className="flex scroll-mt-14 flex-col gap-4 px-gutter pb-10 pt-2"
      >
        <Loaded read={overview} variant="card" lines={2}>
          {(data) =>
            View ? (
              <View roomId={roomId} myRole={data.myRole} tint={roomTint(roomId)} />
            ) : (
              <ManageOverviewView overview={data} onOpen={setChosen} />
            )
          }
        </Loaded>
      </section>
    </main>
  )
}

/** The views share one address, so nothing else starts a new one at its top. */
function useStartAtTop(section: ManageSection | null) {
  const body = useRef<HTMLElement>(null)
  const shown = useRef(section)
  useEffect(() => {
    // The ref starts out with the first section, so mounting doesn't scroll; only a later change
    // does, whether into a view or back to the overview.
    if (shown.current === section) return
    shown.current = section
    body.current?.scrollIntoView()
  }, [section])
  return body
}
