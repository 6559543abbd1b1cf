import { readWithSides } from '#core/cache/side-reads.ts'
import { useToday } from '#ui/time/use-today.ts'
import type { PlanPractice, SkillsState } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { useOpenedSides } from '../growth/use-opened-sides.ts'
import { Loaded } from '../map/Loaded.tsx'
import { type HomePlanProps, HomePlanSection } from './HomePlanSection.tsx'
import { onNewDay } from './rules.ts'

interface PlanSides {
  care: CarePlanItem[] | 'error'
  steps: SkillsState | null
}

const NO_SIDES: PlanSides = { care: 'error', steps: null }

type Plan = PlanSides & { practices: PlanPractice[] }

const bridged = (before?: Plan) => before && { ...before, practices: onNewDay(before.practices) }

/** The whole home plan. */
export function PlanTab(props: HomePlanProps) {
  const { personId, profileId } = props
  const key = growthKeys.plan(profileId, useToday())
  const loader = useGrowthLoader(
    key,
    () =>
      readWithSides<{ practices: PlanPractice[] }, PlanSides>(
        key,
        skillsApi.plan(profileId).then((practices) => ({ practices })),
        {
          care: carePlanItems.list(personId).catch(() => 'error' as const),
          steps: skillsApi.state(profileId).catch(() => null),
        },
        NO_SIDES,
      ),
    { bridged },
  )
  return (
    <Loaded {...loader}>
      {(plan) => <WholePlan {...props} read={plan} reload={loader.reload} />}
    </Loaded>
  )
}

interface WholePlanProps extends HomePlanProps {
  read: Plan
  reload: () => Promise<{ data?: Plan }>
}

function WholePlan({ read, reload, ...props }: WholePlanProps) {
  const { opened, ask } = useOpenedSides(props.profileId, read, NO_SIDES, reload)
  return (
    <HomePlanSection
      {...props}
      compact={false}
      practices={read.practices}
      care={opened.care}
      lateCare={read.care}
      nodes={read.steps?.nodes}
      namesSteps={opened.steps !== null}
      onAskForCare={ask}
    />
  )
}
