import { ListChecks } from 'lucide-react'
import { memo, startTransition, useEffect, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import type { CarePlanItem } from '#skills/care-plan/records.ts'
import { growthKeys } from '#skills/growth/keys.ts'
import { useGrowthLoader } from '#skills/growth/loader.ts'
import { useAccessLostHandler } from '#skills/growth/persona.ts'
import { Loaded } from '#skills/screens.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { EvidenceSeenStrip } from './EvidenceSeenStrip.tsx'
import { type GivenTask, groupGivenTasks, loadTasksOf } from './given-tasks.ts'
import '#skills/practitioner-texts.ts'

/** More tasks than a screen holds. */
const DRAWN_FIRST = 20
/** Done tasks never leave the list: laid out at once, those of some years would stall the page. */
const DRAWN_NEXT = 60

const GROUPS = ['done', 'open', 'late'] as const

const NONE: never[] = []

interface ClientGivenTasksProps {
  childRef: string | null
}

export function ClientGivenTasks({ childRef }: ClientGivenTasksProps) {
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner.given' })
  const handleAccessLost = useAccessLostHandler()
  const load = async () => (childRef ? loadTasksOf(childRef) : [])
  return (
    <Loaded {...useGrowthLoader(growthKeys.clientTasks(childRef), load)}>
      {(tasks) => (
        <GivenTaskList
          tasks={tasks}
          childRef={childRef}
          onFailure={handleAccessLost}
          emptyTitle={t('emptyTitle')}
          emptyBody={t('emptyBody')}
        />
      )}
    </Loaded>
  )
}

interface GivenTaskListProps {
  tasks: readonly GivenTask[]
  /** What came when the others could be tapped already. */
  late?: readonly GivenTask[]
  /** False while more may come. */
  isWhole?: boolean
  emptyTitle: string
  emptyBody: string
  /** The child of tasks that carry no client. */
  childRef?: string | null
  /** Hears why something could not be marked. */
  onFailure(failure: unknown): void
}

export function GivenTaskList(props: GivenTaskListProps) {
  const { tasks, late = NONE, isWhole = true, emptyTitle, emptyBody, childRef, onFailure } = props
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner.given' })
  const groups = useMemo(() => ({ ...groupGivenTasks(tasks), late }), [tasks, late])
  const [drawn, setDrawn] = useState(DRAWN_FIRST)
  const hasMore = drawn < Math.max(...GROUPS.map((group) => groups[group].length))
  useEffect(() => {
    if (!hasMore) return
    const frame = requestAnimationFrame(() => startTransition(() => setDrawn(drawn + DRAWN_NEXT)))
    return () => cancelAnimationFrame(frame)
  }, [hasMore, drawn])

  if (tasks.length + late.length === 0) {
    return (
      <Card>
        <EmptyState icon={<ListChecks />} title={emptyTitle} body={emptyBody} />
      </Card>
    )
  }
  return (
    <div className="flex flex-col gap-6">
      {GROUPS.filter((group) => groups[group].length > 0).map((group) => (
        <ListGroup key={group} variant="list" caption={t(`${group}Title`)}>
          {groups[group].slice(0, drawn).map(({ item, client }) => (
            <TaskRow
              key={`${client?.id} ${item.id}`}
              item={item}
              name={client?.displayName}
              childRef={client?.subjectRef ?? childRef}
              onFailure={onFailure}
            />
          ))}
        </ListGroup>
      ))}
      {!isWhole && (
        <MutedText role="status" className="text-center">
          {t('onTheirWay')}
        </MutedText>
      )}
    </div>
  )
}

interface TaskRowProps extends Pick<GivenTaskListProps, 'onFailure'> {
  item: CarePlanItem
  /** The client's name, where the list is about several. */
  name: string | undefined
  childRef: string | null | undefined
}

const TaskRow = memo(function TaskRow({ item, name, childRef, onFailure }: TaskRowProps) {
  const { t } = useTranslation('skills')
  const { id, title, completion, evidence } = item
  const note = completion?.note
  const caption = [
    name && isolated(name),
    note && t('practitioner.tasks.familyNote', { note: isolated(note) }),
  ]
    .filter(Boolean)
    .join(t('growth.listSep'))
  // Not the kit's row: beside a badge, a phone would leave a family's words a third of its width.
  return (
    <article
      className={`flex gap-3 px-4 py-3.5 ${name ? '' : '[&:not(:first-child)]:before:!start-4'}`}
    >
      {name && <NameFace name={name} letters={1} />}
      <div className="flex min-w-0 flex-1 flex-col gap-0.5 [overflow-wrap:anywhere]">
        <div className="qu-beside items-start">
          <p className="font-medium leading-tight">
            <bdi>{title}</bdi>
          </p>
          <TaskBadge item={item} />
        </div>
        {caption && <p className="text-small text-text-muted">{caption}</p>}
        {childRef && (
          <EvidenceSeenStrip
            childRef={childRef}
            itemId={id}
            evidence={evidence}
            onFailure={onFailure}
          />
        )}
      </div>
    </article>
  )
})

function TaskBadge({ item: { status, completion, dueAt } }: { item: CarePlanItem }) {
  const { t, i18n } = useTranslation('skills', { keyPrefix: 'practitioner' })
  const on = (instant: string) => ({ date: formatDayMonth(instant, i18n.language) })
  if (status !== 'done') {
    return <Badge>{dueAt ? t('given.dueBy', on(dueAt)) : t('given.open')}</Badge>
  }
  return (
    <Badge tone="sage">
      {completion ? t('given.doneOn', on(completion.at)) : t('tasks.status.done')}
    </Badge>
  )
}
