import {
  Archive,
  ArrowDownAZ,
  ArrowDownUp,
  Check,
  ChevronDown,
  History,
  UserPlus,
} from 'lucide-react'
import { memo, type ReactNode, useDeferredValue, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { PRACTITIONER_CHAT } from '#core/navigation/tabs.ts'
import { joinPathId } from '#lib/path-segment.ts'
import { useGrowthText } from '#skills/growth/growth-text.ts'
import { Loaded } from '#skills/screens.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import type { CareConnection } from '../api/records.ts'
import { type ClientDetails, clientActivityLine } from './activity.ts'
import { clientAgeLabel } from './age.ts'
import { CLIENT_SORT_ORDERS, type ClientSortOrder } from './order.ts'
import { inOrderOf, type PlacedClient } from './places.ts'
import { useClients } from './use-clients.ts'
import '#skills/practitioner-texts.ts'

const ORDER_ICONS = { activity: <History />, name: <ArrowDownAZ />, connected: <UserPlus /> }

/** `empty` stands in the place of the list while there is no client. */
export function PractitionerClientList({ empty }: { empty: ReactNode }) {
  const { t } = useGrowthText()
  const { t: common } = useTranslation()
  const [typed, setTyped] = useState('')
  const { state, canSearch, order, chooseOrder, shown, details, former, retry } = useClients(typed)

  if (state.status !== 'ready') return <Loaded state={state} reload={retry} />
  const count = state.data.length
  // Once there is no field, its text must not go on hiding anybody.
  if (!canSearch && typed) setTyped('')

  return (
    <div className="flex flex-col gap-3">
      {canSearch && (
        <div className="flex flex-col items-start gap-3 small:flex-row small:items-center">
          <SearchInput
            role="searchbox"
            inputMode="search"
            maxLength={80}
            aria-label={t('practitioner.clients.search')}
            placeholder={t('practitioner.clients.search')}
            clearLabel={common('actions.clearSearch')}
            value={typed}
            onChange={setTyped}
            className="w-full small:flex-1"
          />
          <SortChoice order={order} onChoose={chooseOrder} />
        </div>
      )}
      {count === 0 && empty}
      {shown.length > 0 && <ClientRows clients={shown} details={details} />}
      {count > 0 && shown.length === 0 && (
        <p role="status" className="px-2 py-6 text-center text-text-muted">
          {t('practitioner.clients.noMatch')}
        </p>
      )}
      {former.length > 0 && <FormerClients connections={former} />}
    </div>
  )
}

interface SortChoiceProps {
  order: ClientSortOrder
  onChoose: (order: ClientSortOrder) => void
}

function SortChoice({ order, onChoose }: SortChoiceProps) {
  const { t } = useGrowthText()
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      <Chip icon={<ArrowDownUp />} aria-haspopup="dialog" onClick={() => setOpen(true)}>
        {t('practitioner.clients.sortLabel', { sort: t(`practitioner.clients.sort.${order}`) })}
      </Chip>
      <ActionSheet
        open={isOpen}
        onOpenChange={setOpen}
        title={t('practitioner.clients.sortTitle')}
        options={CLIENT_SORT_ORDERS.map((key) => ({
          key,
          icon: key === order ? <Check /> : ORDER_ICONS[key],
          title: t(`practitioner.clients.sort.${key}`),
          caption: t(
            `practitioner.clients.${key === order ? 'sortCurrent' : (`sortHint.${key}` as const)}`,
          ),
          chevron: false,
          onSelect: () => onChoose(key),
        }))}
      />
    </>
  )
}

/** As many rows as fill a tall screen. */
const FIRST_ROWS = 16

interface ClientRowsProps {
  clients: readonly PlacedClient[]
  details: ReadonlyMap<string, ClientDetails>
}

function ClientRows({ clients, details }: ClientRowsProps) {
  // The rows out of sight follow, and give way to whoever begins to type.
  const most = useDeferredValue(Number.POSITIVE_INFINITY, FIRST_ROWS)
  return (
    <ListGroup variant="list" data-testid="clients">
      {clients.slice(0, most).map((client) => (
        <ClientRow key={client.id} client={client} details={details.get(client.id)} />
      ))}
    </ListGroup>
  )
}

/** As many lines as captions mostly take; the widths are measured in letters, whatever their size. */
const CAPTION_LINES =
  '[--lines:6] [@media(min-width:15em)]:[--lines:3] [@media(min-width:22em)]:[--lines:2] [@media(min-width:40em)]:[--lines:1]'

/** An unseen letter as high as all lines, which follows every way to enlarge text. */
const CAPTION_ROOM =
  "before:invisible before:w-0 before:[grid-area:1/1] before:leading-[calc(var(--lines)*var(--qu-leading-snug))] before:content-['0']"

/** What happened last arrives late, and must not move the rows below: its room is free from the start. */
function LateCaption({ children }: { children: ReactNode }) {
  return (
    <span className={`grid ${CAPTION_LINES} ${CAPTION_ROOM}`}>
      <span className="line-clamp-[var(--lines)] [grid-area:1/1]">{children}</span>
    </span>
  )
}

interface ClientRowProps {
  client: PlacedClient
  details: ClientDetails | undefined
}

const ClientRow = memo(function ClientRow({ client, details }: ClientRowProps) {
  const { t, language, digits } = useGrowthText()
  const navigate = useNavigate()
  const name = client.displayName
  const open = () =>
    void navigate(joinPathId('/practitioner/clients', client.id), { state: { fromList: true } })
  const tone = client.isGone ? 'neutral' : details?.openBranch ? 'honey' : 'sage'
  const caption = client.isGone
    ? [t('practitioner.clients.endedSection')]
    : [
        clientAgeLabel(t, digits, client.ageMonths),
        details && clientActivityLine(t, language, name, details),
      ]
  return (
    <ListRow
      wrap
      leading={
        <span className="flex">
          <NameFace name={name} letters={1} tone={tone} />
        </span>
      }
      title={<bdi>{name}</bdi>}
      caption={<LateCaption>{caption.filter(Boolean).join(t('growth.listSep'))}</LateCaption>}
      onClick={client.isGone ? undefined : open}
    />
  )
})

function FormerClients({ connections }: { connections: readonly CareConnection[] }) {
  const { t, language, digits } = useGrowthText()
  const navigate = useNavigate()
  const [isExpanded, setExpanded] = useState(false)
  // Nobody on screen moves here either, when another access ends.
  const [firstIds, setFirstIds] = useState<readonly string[]>([])
  return (
    <ListGroup variant="list">
      <ListRow
        wrap
        icon={<Archive />}
        tileTone="cream"
        title={t('practitioner.clients.endedSection')}
        caption={t('practitioner.clients.endedHint')}
        trailing={
          <span className="-me-1 flex items-center gap-2">
            <Badge>{digits(connections.length)}</Badge>
            <ChevronDown aria-hidden="true" size={18} className={isExpanded ? 'rotate-180' : ''} />
          </span>
        }
        chevron={false}
        aria-expanded={isExpanded}
        onClick={() => {
          setExpanded(!isExpanded)
          setFirstIds(connections.map(({ id }) => id))
        }}
      />
      {isExpanded &&
        inOrderOf(firstIds, connections).map(({ id, childRef, childDisplayName, endedAt }) => {
          const name = childDisplayName ?? t('practitioner.clients.formerClient')
          return (
            <ListRow
              key={id}
              leading={
                <span className="flex">
                  <NameFace name={name} letters={1} tone="neutral" />
                </span>
              }
              title={<bdi>{name}</bdi>}
              caption={
                endedAt &&
                t('practitioner.clients.endedOn', { date: formatDayMonth(endedAt, language) })
              }
              onClick={() => void navigate(joinPathId(PRACTITIONER_CHAT, childRef))}
            />
          )
        })}
    </ListGroup>
  )
}
