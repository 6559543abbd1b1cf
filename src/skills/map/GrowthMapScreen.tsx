import { useMemo } from 'react'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import type { BranchOverview } from '../api/records.ts'
import { awaitsAnswers, confirmationCounts, groupBranches } from '../growth/branches.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { GrowthLegend } from '../growth/Marks.tsx'
import { canAskOnBranch, practitionerPersonaOf } from '../growth/permissions.ts'
import { useGrowthPersona } from '../growth/persona.ts'
import { branchSummaryLine, counted } from '../growth/sentences.ts'
import { BranchCard } from './BranchCard.tsx'
import { Loaded } from './Loaded.tsx'
import { readStanding, type Standing } from './standing.ts'
import { byBranch, ladderSteps } from './steps.ts'

interface GrowthMapScreenProps {
  profileId: string
  name: string
  onOpenBranch: (branch: string) => void
  onAsk: (branch: string) => void
  onOpenLife: () => void
}

/** Every branch, by area. */
export function GrowthMapScreen(props: GrowthMapScreenProps) {
  const { profileId } = props
  const loader = useGrowthLoader(growthKeys.map(profileId), () => readStanding(profileId))
  return (
    <Loaded {...loader} cards={4}>
      {(standing) => <Areas {...props} {...standing} />}
    </Loaded>
  )
}

function Areas(props: GrowthMapScreenProps & Standing) {
  const { overview, nodes, pending, name, onOpenBranch, onAsk, onOpenLife } = props
  const { t, language, digits } = useGrowthText()
  const persona = useGrowthPersona()
  const nodesByBranch = useMemo(() => byBranch(nodes), [nodes])
  const hidden = overview.branches.reduce((sum, { notApplicable }) => sum + notApplicable, 0)

  function card(branch: BranchOverview) {
    const key = branch.branch
    const own = nodesByBranch.get(key) ?? []
    const counts = confirmationCounts(own, branch, practitionerPersonaOf(persona)?.mine)
    return (
      <div key={key} data-testid={`branch-${key}`}>
        <BranchCard
          branch={branch}
          steps={ladderSteps(own)}
          rtl={language !== 'en'}
          does={branchSummaryLine(t, digits, branch, counts)}
          awaiting={awaitsAnswers(branch, pending)}
          onOpen={() => onOpenBranch(key)}
          onAsk={canAskOnBranch(persona, key) ? () => onAsk(key) : null}
        />
      </div>
    )
  }

  return (
    <>
      <GrowthLegend />
      {/* A lane grows with its card: where there is room, columns keep it at its size. */}
      <div className="-mb-6 mt-1 gap-x-4 [columns:18rem_3]">
        {groupBranches(overview.branches).map(({ key, branches }) => (
          <section key={key} className="break-inside-avoid pb-6">
            <Eyebrow as="h2" className="mx-2 mb-2">
              {t(`growth.groups.${key}`)}
            </Eyebrow>
            <ListGroup>{branches.map(card)}</ListGroup>
          </section>
        ))}
      </div>
      {hidden > 0 && (
        <MutedText className="relative px-2">
          {t('growth.map.notApplicable', { ...counted(digits, hidden), name })}{' '}
          <button
            type="button"
            className="qu-hit font-medium text-teal underline underline-offset-[0.45em]"
            onClick={onOpenLife}
          >
            {t('growth.map.seeLife')}
          </button>
        </MutedText>
      )}
    </>
  )
}
