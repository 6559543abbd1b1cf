/*
 * Shows a child's day: one card with the next thing to do, the home plan, links to the other
 * screens and the latest thing learned. The day's main data must arrive for anything to show,
 * while the sides (triage, nodes and care items) may come later or fail without taking the screen
 * down. GrowthDay therefore works with two views of the day, the data as read and the data as
 * opened by useOpenedSides, and gives each part the one it needs. Taps leave through the callbacks
 * in the props.
 */
import type { QueryKey } from '@tanstack/react-query'
import { Compass, Map as MapIcon, MessageCircleQuestionMark, Telescope } from 'lucide-react'
import type { ReactNode } from 'react'
import { readWithSides } from '#core/cache/side-reads.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import type { NodeState, RecentAchievement, TriageStep } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { confirmationCounts, isUnaskedBranch } from '../growth/branches.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { HereMarkerIcon, NextMarkerIcon } from '../growth/Marks.tsx'
import { branchSentence, counted } from '../growth/sentences.ts'
import { useOpenedSides } from '../growth/use-opened-sides.ts'
import { HomePlanSection } from '../home-plan/HomePlanSection.tsx'
import { onNewDay } from '../home-plan/rules.ts'
import { Loaded } from '../map/Loaded.tsx'
import { nextThing } from './next-thing.ts'

interface GrowthTodayScreenProps {
  personId: string
  profileId: string
  name: string
  onOpenStep: (branch: string, nodeKey: string) => void
  onOpenMap: () => void
  onOpenRoadmap: () => void
  onResumeStart: () => void
  onAsk: (branch: string) => void
  onOpenPlan: () => void
}

/**
 * Each side has a value that means it is not there: null for the first two and 'error' for the
 * care items. Readers must handle it, and must not take it for an empty list.
 */
interface DaySides {
  triage: TriageStep | null
  nodes: NodeState[] | null
  careItems: CarePlanItem[] | 'error'
}

/**
 * The same values that a failed side falls back to in readDay. Keep the two in step, or a side
 * that failed and one that has not come will look different to the parts below.
 */
const NO_SIDES: DaySides = { triage: null, nodes: null, careItems: 'error' }

/**
 * Both requests start at once. If either fails the whole read fails, for the day cannot be drawn
 * without them.
 */
async function readMain(profileId: string) {
  // The tuple type keeps each result with its own type in Promise.all; a plain array would mix the
  // two.
  const reads = [skillsApi.today(profileId), skillsApi.overview(profileId)] as const
  const [today, { branches }] = await Promise.all(reads)
  return { today, branches }
}

/** Without its sides, the day only has less to say. */
const readDay = (key: QueryKey, personId: string, profileId: string) =>
  readWithSides<Awaited<ReturnType<typeof readMain>>, DaySides>(
    key,
    readMain(profileId),
    {
      triage: skillsApi.triageNext(profileId).catch(() => null),
      nodes: skillsApi.state(profileId).then(
        ({ nodes }) => nodes,
        () => null,
      ),
      careItems: carePlanItems.list(personId).catch(() => 'error' as const),
    },
    NO_SIDES,
  )

type Day = Awaited<ReturnType<typeof readDay>>
type DayProps = GrowthTodayScreenProps & Day

/**
 * Carries an earlier day's data over, with its practices passed through onNewDay. It makes a copy,
 * so the object it was given stays as it was, and it returns undefined when there is nothing to
 * carry over.
 */
const bridged = (before?: Day) =>
  before && {
    ...before,
    today: { ...before.today, practices: onNewDay(before.today.practices) },
  }

/** The one thing to do next, the home plan, and the ways to everything else. */
export function GrowthTodayScreen(props: GrowthTodayScreenProps) {
  const { personId, profileId } = props
  // The date is part of the key, so a new day is read under a key of its own instead of reusing
  // yesterday's entry.
  const key = growthKeys.day(profileId, useToday())
  const loader = useGrowthLoader(key, () => readDay(key, personId, profileId), { bridged })
  return (
    <Loaded {...loader}>
      {(day) => <GrowthDay {...props} read={day} reload={loader.reload} />}
    </Loaded>
  )
}

interface GrowthDayProps extends GrowthTodayScreenProps {
  read: Day
  reload: () => Promise<{ data?: Day }>
}

function GrowthDay({ read, reload, ...props }: GrowthDayProps) {
  // The card and the home plan's care follow opened, whereas the links and the latest achievement
  // follow read. Mixing them up would change which parts react to a side that arrives late.
  const { opened, ask } = useOpenedSides(props.profileId, read, NO_SIDES, reload)
  return (
    <>
      <NextThingCard {...props} {...opened} />
      <HomePlanSection
        {...props}
        compact
        practices={read.today.practices}
        care={opened.careItems}
        lateCare={read.careItems}
        nodes={read.nodes}
        namesSteps={opened.nodes !== null}
        onAskForCare={ask}
        onOpenAll={props.onOpenPlan}
      />
      <MoreLinks {...props} {...read} isTriageLate={opened.triage === null} />
      {read.today.recentlyAchieved[0] && <LatestLearned {...read.today.recentlyAchieved[0]} />}
    </>
  )
}

function NextThingCard({ today, branches, triage, nodes, name, onOpenStep, onAsk }: DayProps) {
  const { t, digits } = useGrowthText()
  // Without triage the set of pending branches is empty, because new Set(undefined) has no
  // members. The card is then chosen from the day and the branches alone.
  const next = nextThing(today, branches, new Set(triage?.pending))
  if (!next) return null
  // What is not a step is a question about a branch. A oneMore asks for one further answer, and
  // the other kind gets the searching texts; both lead to the questions of next.branch.
  if (next.kind !== 'step') {
    const isOneMore = next.kind === 'oneMore'
    return (
      <HoneyCard
        kicker={<bdi>{next.title}</bdi>}
        title={t(isOneMore ? 'growth.oneMore' : 'growth.searching')}
        line={isOneMore ? t('growth.today.oneMoreWhy') : t('growth.searchingWhy', { name })}
        cta={t(isOneMore ? 'growth.answer' : 'growth.searchAsk')}
        onClick={() => onAsk(next.branch)}
      />
    )
  }
  const { branchKey, branchTitle, nodeKey, nodeTitle, status } = next.step
  // The step and the branches come from separate requests, so the step's branch may be absent from
  // the list. Zero counts then let the sentence still be built.
  const branch = branches.find((known) => known.branch === branchKey) ?? emptyBranch(branchKey)
  return (
    <HoneyCard
      kicker={
        <>
          <NextMarkerIcon />
          {t('growth.today.nextIn', { branch: branchTitle })}
        </>
      }
      title={nodeTitle}
      line={branchSentence(t, digits, name, branch, confirmationCounts(nodes, branch), status)}
      cta={t('growth.today.howToPractise')}
      onClick={() => onOpenStep(branchKey, nodeKey)}
    />
  )
}

const emptyBranch = (branch: string) => ({ branch, seen: 0, achieved: 0 })

interface HoneyCardProps {
  kicker: ReactNode
  title: string
  /**
   * May be empty, in which case the card leaves the paragraph out.
   */
  line: string
  cta: string
  onClick: () => void
}

function HoneyCard({ kicker, title, line, cta, onClick }: HoneyCardProps) {
  return (
    <Card
      tone="honey"
      data-testid="next-thing"
      className="grid gap-2 py-4 [overflow-wrap:anywhere]"
    >
      <Eyebrow as="p" className="flex items-center gap-1.5 !text-honey-deep">
        {kicker}
      </Eyebrow>
      <h2 className="qu-display">
        <bdi>{title}</bdi>
      </h2>
      {line && <p className="text-small text-text-secondary">{line}</p>}
      <AppButton className="mt-1 bg-card" onClick={onClick}>
        {cta}
      </AppButton>
    </Card>
  )
}

function MoreLinks(props: DayProps & { isTriageLate: boolean }) {
  // The triage here is the one that was read, while isTriageLate says that the opened view has
  // none. Together they decide whether the starting point is offered, and where.
  const { branches, triage, isTriageLate, name } = props
  const { onResumeStart, onOpenMap, onOpenRoadmap } = props
  const { t, digits } = useGrowthText()
  // Counts the branches that isUnaskedBranch picks out. At 0 the link is left out; otherwise it
  // opens the map, just as the map link does.
  const unasked = branches.filter(isUnaskedBranch).length
  // Offered only while triage has a question and is not done. If it comes late it is put at the
  // end of the list and not at the top, so the rows already on screen do not shift under a finger.
  const startingPoint = triage?.question && !triage.done && (
    <ListRow
      wrap
      icon={<Compass />}
      tileTone="honey"
      title={t('start.title')}
      caption={t('growth.resumeBody', { name })}
      onClick={onResumeStart}
    />
  )
  return (
    <ListGroup variant="list" caption={t('growth.today.more')} className="mt-2">
      {!isTriageLate && startingPoint}
      <ListRow
        wrap
        icon={<MapIcon />}
        title={t('growth.today.mapLink')}
        caption={t('growth.today.mapCaption', counted(digits, branches.length))}
        onClick={onOpenMap}
      />
      {unasked > 0 && (
        <ListRow
          wrap
          icon={<MessageCircleQuestionMark />}
          title={t('growth.today.unaskedLink', counted(digits, unasked))}
          caption={t('growth.today.unaskedCaption')}
          onClick={onOpenMap}
        />
      )}
      <ListRow
        wrap
        icon={<Telescope />}
        title={t('growth.roadmap.title')}
        caption={t('growth.today.roadmapCaption')}
        onClick={onOpenRoadmap}
      />
      {isTriageLate && startingPoint}
    </ListGroup>
  )
}

/**
 * Prefers the family's wording and takes the step's title when that is missing or empty. Without a
 * date only the text is shown.
 */
function LatestLearned({ familySummary, nodeTitle, at }: RecentAchievement) {
  const { language } = useGrowthText()
  return (
    <p className="px-2 py-2 text-center text-small font-medium text-success-text [overflow-wrap:anywhere] [text-wrap:balance]">
      <HereMarkerIcon className="me-1.5 inline align-middle" />
      <bdi>{familySummary || nodeTitle}</bdi>
      {at && (
        <>
          {' '}
          <bdi className="whitespace-nowrap">{formatDayMonth(at, language)}</bdi>
        </>
      )}
    </p>
  )
}
