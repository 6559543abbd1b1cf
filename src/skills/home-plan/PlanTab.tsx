import { readWithSides } from '#core/cache/side-reads.ts'
import { useToday } from '#ui/time/use-today.ts'
import type { PlanPractice, SkillsState } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { Loaded } from '../map/Loaded.tsx'
import { type HomePlanProps, HomePlanSection } from './HomePlanSection.tsx'
import { onNewDay } from './rules.ts'

interface PlanSides {
  care: CarePlanItem[] | 'error'
  steps: SkillsState | null
}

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
        { care: [], steps: null },
      ),
    { bridged },
  )
  return (
    <Loaded {...loader}>
      {({ practices, care, steps }) => (
        <HomePlanSection
          {...props}
          compact={false}
          practices={practices}
          care={care}
          nodes={steps?.nodes}
        />
      )}
    </Loaded>
  )
}
