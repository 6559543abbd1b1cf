import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { Loaded } from '../map/Loaded.tsx'
import { type HomePlanProps, HomePlanSection } from './HomePlanSection.tsx'

/** The whole home plan. */
export function PlanTab(props: HomePlanProps) {
  const { personId, profileId } = props
  const loader = useGrowthLoader(growthKeys.plan(profileId), () =>
    Promise.all([
      skillsApi.plan(profileId),
      carePlanItems.list(personId).catch(() => 'error' as const),
      skillsApi.state(profileId).catch(() => null),
    ]),
  )
  return (
    <Loaded {...loader}>
      {([practices, care, steps]) => (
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
