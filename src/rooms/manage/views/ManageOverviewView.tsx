/*
 * Shows the entry page of room management: a banner for the viewer's role, then a row for each
 * section offered to that role. `sectionsFor` decides the rows and their order; icon, title and
 * caption are looked up by the section's name, and a press hands that name to `onOpen`.
 */
import {
  Ban,
  CirclePause,
  Crown,
  Flag,
  History,
  Pin,
  ShieldCheck,
  SlidersHorizontal,
  UserCog,
  Users,
} from 'lucide-react'
import { isFullStaff } from '#lib/room-rank.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useRoomText } from '../RoomManageUiParts.tsx'
import type { ManageOverview } from '../records.ts'
import { MANAGE_SECTION_TITLES, type ManageSection } from '../tables.ts'

/**
 * A new name in `MANAGE_SECTION_TITLES` needs an icon here too, as the rows look theirs up by
 * section.
 */
const ICONS = {
  members: <Users />,
  reports: <Flag />,
  restricted: <CirclePause />,
  banned: <Ban />,
  controls: <SlidersHorizontal />,
  pins: <Pin />,
  roles: <UserCog />,
  history: <History />,
}

/**
 * The order here is the order on the page. Whoever `isFullStaff` turns down gets five sections,
 * without `banned`, `controls` and `roles`.
 */
export function sectionsFor(role: string | undefined): ManageSection[] {
  return isFullStaff(role)
    ? ['members', 'reports', 'restricted', 'banned', 'controls', 'pins', 'roles', 'history']
    : ['members', 'reports', 'restricted', 'pins', 'history']
}

interface ManageOverviewViewProps {
  overview: ManageOverview
  onOpen: (section: ManageSection) => void
}

export function ManageOverviewView({ overview, onOpen }: ManageOverviewViewProps) {
  const { t, digits } = useRoomText()
  const { myRole, counts } = overview
  // Either `false` or the formatted number, so it serves both as condition and as text: with 0
  // open reports it is `false`, and the row shows neither count nor badge.
  const waiting = counts.openReports > 0 && digits(counts.openReports)

  // Builds the text key from the section, so `banned` reads `manage.rows.bannedSub`; `pins` and
  // `reports` are handled apart because their captions depend on counts.
  function captionOf(section: ManageSection): string {
    if (section === 'pins') return t('manage.rows.pinsSub', { num: digits(counts.pins) })
    if (section !== 'reports') return t(`manage.rows.${section}Sub`)
    return waiting
      ? t('manage.rows.queueSubCount', { count: counts.openReports, num: waiting })
      : t('manage.rows.queueSubNone')
  }
  return (
    <>
      {myRole === 'moderator' ? (
        <Notice tone="sage" icon={<ShieldCheck size={20} />}>
          {t('manage.bannerModerator')}
        </Notice>
      ) : (
        <Notice icon={<Crown size={20} />}>
          {t(myRole === 'cohost' ? 'manage.bannerCohost' : 'manage.bannerHost')}
        </Notice>
      )}
      <ListGroup variant="list">
        {sectionsFor(myRole).map((section) => (
          <ListRow
            key={section}
            wrap
            icon={ICONS[section]}
            title={t(MANAGE_SECTION_TITLES[section])}
            caption={captionOf(section)}
            trailing={
              section === 'reports' &&
              waiting && (
                <Badge aria-hidden="true" className="bg-honey text-brand">
                  {waiting}
                </Badge>
              )
            }
            onClick={() => onOpen(section)}
          />
        ))}
      </ListGroup>
      <MutedText className="mx-2">{t('manage.companyNote')}</MutedText>
    </>
  )
}
