import { ListChecks } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { writes } from '#core/writes/writes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { IfNewest } from '#ui/status/NotNewest.tsx'
import { MutedText, SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import type { AssessmentResult, NodeState, PlanPractice } from '../api/records.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { growthKeys, readGrowthAgain, readPathAgain } from '../growth/keys.ts'
import { useSavedToast } from '../growth/saved-toast.ts'
import { CareTaskCard } from './CareTaskCard.tsx'
import { TodayPracticeCard, TodayPracticeRow } from './Picks.tsx'
import { NodeLink, PlanSubheading } from './PlanParts.tsx'
import { homePlanOf } from './rules.ts'
import { practiceSubject } from './writes.ts'

export interface HomePlanProps {
  personId: string
  profileId: string
  name: string
  onOpenStep: (branchKey: string, nodeKey: string) => void
  onOpenMap: () => void
}

interface HomePlanSectionProps extends HomePlanProps {
  practices: readonly PlanPractice[]
  care: readonly CarePlanItem[] | 'error'
  /** What has come since the screen was opened without them, and waits for a press. */
  lateCare: readonly CarePlanItem[] | 'error'
  nodes: readonly NodeState[] | null | undefined
  /** False where the steps came late: the lines that name them would move what can be tapped by then. */
  namesSteps: boolean
  compact: boolean
  /** Reads the therapist's tasks once more, or shows those that have come since. */
  onAskForCare: () => Promise<void>
  onOpenAll?: () => void
}

/** The home plan: what a therapist gave, and what the family chose. */
export function HomePlanSection(props: HomePlanSectionProps) {
  const { personId, profileId, name, practices, care, nodes, compact, lateCare } = props
  const { onOpenStep, onOpenMap, onAskForCare, onOpenAll } = props
  const { t, digits } = useGrowthText()
  const { t: common } = useTranslation()
  const titleId = useId()
  const { busy, alone } = useOneAtATime()
  const savedToast = useSavedToast(profileId)
  const [completedHere, setCompletedHere] = useState<ReadonlySet<string>>(new Set())
  const [usedId, setUsedId] = useState<string>()
  // A read that fails must not take away the sheet in which somebody is writing.
  const [tasks, setTasks] = useState(care === 'error' ? [] : care)
  if (care !== 'error' && care !== tasks) setTasks(care)

  const plan = homePlanOf(tasks, practices, completedHere, compact, usedId)
  const { shownTasks, shownPicks, picks, primary } = plan
  const hasTherapist = care === 'error' || shownTasks.length > 0
  const hasNone = lateCare !== 'error' && lateCare.length === 0
  const lateNews = lateCare === 'error' ? 'loadFailed' : hasNone ? 'noneCame' : 'loadedLate'
  const isLogging = useStore(writes.store, (state) =>
    picks.some((pick) => state.writes.get(practiceSubject(pick))?.phase === 'running'),
  )

  function saved(result: AssessmentResult): Promise<void> {
    savedToast(result, readGrowthAgain)
    return readPathAgain()
  }

  const pickProps = (item: PlanPractice) => ({
    item,
    profileId,
    lastEventAt: nodes?.find(({ key }) => key === item.nodeKey)?.lastEventAt ?? null,
    disabled: isLogging,
    onOpenStep,
  })

  const progress = picks.length > 0 && (
    <MutedText className="text-caption">
      {t('growth.today.doneOf', {
        done: digits(picks.filter(({ doneToday }) => doneToday).length),
        total: digits(picks.length),
      })}
    </MutedText>
  )

  const taskCards = shownTasks.map((task) => (
    <CareTaskCard
      key={task.id}
      {...{ task, personId, profileId, name, onOpenStep }}
      row={!compact}
      node={nodes?.find(({ key }) => key === task.nodeKey)}
      hasLink={props.namesSteps}
      primary={task === primary}
      onDone={() => setCompletedHere((ids) => new Set(ids).add(task.id))}
      onUsed={() => compact && setUsedId(task.id)}
      onLearned={saved}
    />
  ))

  return (
    <section aria-labelledby={titleId} className="grid grid-cols-1 gap-3">
      <Caption className={compact ? 'mt-2' : 'sr-only'}>
        <SectionTitle id={titleId}>{t('growth.home.title')}</SectionTitle>
        {compact && !hasTherapist && progress}
      </Caption>

      {hasTherapist && (
        <>
          <div className="grid gap-1.5">
            <Caption>
              <PlanSubheading text={t('growth.home.fromTherapist')} />
            </Caption>
            {care === 'error' && (
              <div className="qu-beside px-2">
                <MutedText>{t(`growth.home.${lateNews}`)}</MutedText>
                <AppButton
                  size="sm"
                  // Keeps its room: nothing below may move.
                  className={lateNews === 'noneCame' ? 'invisible' : ''}
                  busy={busy}
                  onClick={() => alone(onAskForCare)}
                >
                  {common('actions.open')}
                </AppButton>
              </div>
            )}
          </div>
          {compact ? taskCards : taskCards.length > 0 && <ListGroup>{taskCards}</ListGroup>}
          <Caption className="mt-2">
            <PlanSubheading text={t('growth.home.yourPicks')} />
            {progress}
          </Caption>
        </>
      )}

      {picks.length === 0 ? (
        <Card className="grid gap-2">
          <IfNewest of={growthKeys.path}>
            <SecondaryText>{t('growth.today.noPractices')}</SecondaryText>
          </IfNewest>
          <NodeLink text={t('growth.today.chooseOnMap')} onClick={onOpenMap} />
        </Card>
      ) : compact ? (
        shownPicks.map((pick) => (
          <TodayPracticeCard
            key={pick.id}
            {...pickProps(pick)}
            primary={pick === primary}
            heading={hasTherapist ? 'h4' : 'h3'}
          />
        ))
      ) : (
        <ListGroup>
          {shownPicks.map((pick) => (
            <TodayPracticeRow key={pick.id} {...pickProps(pick)} />
          ))}
        </ListGroup>
      )}

      {plan.isCut && onOpenAll && (
        <ListGroup variant="list">
          <ListRow
            icon={<ListChecks />}
            title={t('growth.home.all', { n: digits(plan.total) })}
            onClick={onOpenAll}
          />
        </ListGroup>
      )}
    </section>
  )
}

function Caption({ className = '', children }: { className?: string; children: ReactNode }) {
  return <div className={`-mb-1 qu-beside items-baseline px-2 ${className}`}>{children}</div>
}
