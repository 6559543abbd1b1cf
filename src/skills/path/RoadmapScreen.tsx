/*
 * Lists the milestones ahead of a child as a timeline, with the child's present age at its head
 * when it is known. RoadmapScreen loads the roadmap, Road groups the steps of each milestone by
 * branch, and RoadmapMilestoneItem draws the dot, the label and the line down to the next item. A
 * tap on a step reports its branch and key to the caller.
 */
import type { ReactNode } from 'react'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import type { Roadmap } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { aged } from '../growth/sentences.ts'
import { Loaded } from '../map/Loaded.tsx'
import { byBranch } from '../map/steps.ts'

/**
 * The page also spreads the child's personId and name onto this screen, which needs neither.
 */
interface RoadmapScreenProps {
  profileId: string
  onOpenStep: (branch: string, nodeKey: string) => void
}

/** What usually comes up in the years ahead. */
export function RoadmapScreen({ profileId, onOpenStep }: RoadmapScreenProps) {
  const loader = useGrowthLoader(growthKeys.roadmap(profileId), () => skillsApi.roadmap(profileId))
  return <Loaded {...loader}>{(roadmap) => <Road {...roadmap} onOpenStep={onOpenStep} />}</Loaded>
}

function Road(props: Roadmap & Pick<RoadmapScreenProps, 'onOpenStep'>) {
  // An unknown age leaves out the first item, and an empty list of milestones brings the card at
  // the end. With both, the ol has no children and hides itself. In English a label is made from
  // the age in whole years: 48 months give 4, and 30 months give 2.5, which rounds to 3.
  const { ageMonths, milestones, onOpenStep } = props
  const { t, language, digits } = useGrowthText()
  return (
    <>
      <p className="px-1 text-small text-text-secondary">{t('growth.roadmap.intro')}</p>
      <ol className="mt-2 [overflow-wrap:anywhere] empty:hidden">
        {ageMonths !== null && (
          <RoadmapMilestoneItem now label={t('growth.roadmap.now', aged(digits, ageMonths))} />
        )}
        {milestones.map(({ atMonths, label, steps }) => (
          <RoadmapMilestoneItem
            key={`${atMonths} ${label}`}
            // The service words its labels in Persian only.
            label={
              language === 'en'
                ? t('growth.roadmap.atAge', { n: digits(Math.round(atMonths / 12)) })
                : label
            }
          >
            <ListGroup className="mt-2">
              {[...byBranch(steps)].map(([branch, own]) => (
                <section key={branch} className="pb-1.5 pt-3">
                  <Eyebrow as="h3" className="px-4">
                    <bdi>{own[0]?.branchTitle}</bdi>
                  </Eyebrow>
                  {own.map(({ nodeKey, title }) => (
                    <ListRow
                      key={nodeKey}
                      wrap
                      className="min-h-tap py-1.5"
                      title={<bdi>{title}</bdi>}
                      onClick={() => onOpenStep(branch, nodeKey)}
                    />
                  ))}
                </section>
              ))}
            </ListGroup>
          </RoadmapMilestoneItem>
        ))}
      </ol>
      {milestones.length === 0 && (
        <Card className="text-small text-text-secondary">{t('growth.roadmap.empty')}</Card>
      )}
    </>
  )
}

interface RoadmapMilestoneItemProps {
  label: string
  /**
   * Marks the child's present age with a larger halo and another colour. The dot is hidden from
   * screen readers, so the label has to say it as well.
   */
  now?: boolean
  children?: ReactNode
}

/**
 * The line is as tall as the item but starts a little below its top, so it ends just as far into
 * the next item, near that dot. The last item has none.
 */
function RoadmapMilestoneItem({ label, now = false, children }: RoadmapMilestoneItemProps) {
  return (
    <li className="relative pb-6 ps-7 before:absolute before:start-2 before:top-3.5 before:h-full before:w-0.5 before:bg-hairline last:pb-0 last:before:hidden">
      <h2 className="relative -ms-6 flex items-center gap-3.5 text-lead font-bold text-heading">
        <span
          aria-hidden="true"
          className={`size-2.5 flex-none rounded-pill ${now ? 'bg-heading shadow-[0_0_0_4px_var(--qu-sage-tint)]' : 'bg-teal'}`}
        />
        {label}
      </h2>
      {children}
    </li>
  )
}
