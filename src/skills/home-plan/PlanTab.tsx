import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { Loaded } from '../map/Loaded.tsx'
import { type HomePlanProps, HomePlanSection } from './HomePlanSection.tsx'

/** The whole home plan. */
export function PlanTab({ version = 0, ...props }: HomePlanProps & { version?: number }) {
  const { personId, profileId } = props
  const loader = useGrowthLoader(
    () =>
      Promise.all([
        skillsApi.plan(profileId),
        carePlanItems.list(personId).catch(() => 'error' as const),
        skillsApi.state(profileId).catch(() => null),
      ]),
    [personId, profileId],
    version,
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
          onChanged={() => loader.reload({ quiet: true })}
        />
      )}
    </Loaded>
  )
}
