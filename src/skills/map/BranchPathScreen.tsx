import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import type { BranchOverview, NodeState } from '../api/records.ts'
import {
  awaitsAnswers,
  confirmationCounts,
  isBranchAllSeen,
  isBranchClosed,
  isUnaskedBranch,
} from '../growth/branches.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { canAskOnBranch, practitionerPersonaOf } from '../growth/permissions.ts'
import { useGrowthPersona } from '../growth/persona.ts'
import { branchSentence, counted } from '../growth/sentences.ts'
import { GrowthHeader } from '../growth/Widgets.tsx'
import { Ladder, StatusBadge } from './Ladder.tsx'
import { Loaded } from './Loaded.tsx'
import { readStanding } from './standing.ts'
import { ladderSteps, sideSteps } from './steps.ts'

interface BranchPathScreenProps {
  profileId: string
  branch: string
  name: string
  onBack: () => void
  onAsk: () => void
  onOpenStep: (nodeKey: string) => void
}

async function readBranch(profileId: string, key: string) {
  const { overview, nodes, pending } = await readStanding(profileId, key)
  const branch = overview.branches.find((candidate) => candidate.branch === key)
  if (!branch) return null
  return {
    branch,
    nodes,
    steps: ladderSteps(nodes),
    awaiting: awaitsAnswers(branch, pending),
    ageMonths: overview.ageMonths,
  }
}

export function BranchPathScreen(props: BranchPathScreenProps) {
  const { profileId, branch: key, name, onBack, onAsk, onOpenStep } = props
  const { t, digits } = useGrowthText()
  const loader = useGrowthLoader(growthKeys.branch(profileId, key), () =>
    readBranch(profileId, key),
  )
  const known = loader.data
  return (
    <div className="flex flex-col gap-3">
      <GrowthHeader
        title={
          <bdi aria-busy={loader.state.status === 'loading'}>
            {known?.branch.title ?? t('growth.title')}
          </bdi>
        }
        subtitle={known && t('growth.path.stepCount', counted(digits, known.steps.length))}
        onBack={onBack}
        backLabel={t('growth.back')}
      />
      <Loaded {...loader}>
        {(path) =>
          path ? (
            <>
              <WhereTheChildIs {...path} name={name} onAsk={onAsk} />
              <Ladder {...path} onOpenStep={onOpenStep} />
              {path.branch.notApplicable > 0 && (
                <MutedText className="px-2">
                  {t('growth.path.notApplicable', {
                    ...counted(digits, path.branch.notApplicable),
                    name,
                  })}
                </MutedText>
              )}
              <SideSteps steps={sideSteps(path.nodes)} onOpenStep={onOpenStep} />
            </>
          ) : (
            <Notice>{t('growth.path.notShared')}</Notice>
          )
        }
      </Loaded>
    </div>
  )
}

interface WhereTheChildIsProps {
  branch: BranchOverview
  nodes: readonly NodeState[]
  awaiting: boolean
  name: string
  onAsk: () => void
}

function WhereTheChildIs({ branch, nodes, awaiting, name, onAsk }: WhereTheChildIsProps) {
  const { t, digits } = useGrowthText()
  const persona = useGrowthPersona()
  const counts = confirmationCounts(nodes, branch, practitionerPersonaOf(persona)?.mine)
  const support = 'text-small text-text-secondary'
  const strong = 'font-semibold leading-tight'
  const ask = (label: string) =>
    canAskOnBranch(persona, branch.branch) && (
      <AppButton className="mt-1" onClick={onAsk}>
        {label}
      </AppButton>
    )

  function outlook() {
    if (!branch.started) return <p className={support}>{t('growth.path.unasked')}</p>
    if (isBranchClosed(branch)) {
      return <p className={`${strong} text-success-text`}>{t('growth.closed')}</p>
    }
    if (isBranchAllSeen(branch)) return <p className={strong}>{t('growth.path.allSeen')}</p>
    if (awaiting) {
      return (
        <>
          <p className={strong}>{t('growth.oneMore')}</p>
          {ask(t('growth.answer'))}
        </>
      )
    }
    if (branch.searching) {
      return (
        <>
          <p className={strong}>{t('growth.searching')}</p>
          <MutedText>{t('growth.searchingWhy', { name })}</MutedText>
          {ask(t('growth.searchAsk'))}
        </>
      )
    }
    return (
      branch.nextTitle && (
        <p className={strong}>
          <span className="text-warning-text">{t('growth.nextLabel')}</span>{' '}
          <bdi>{branch.nextTitle}</bdi>
        </p>
      )
    )
  }

  return (
    <Card className="grid gap-2 text-heading [overflow-wrap:anywhere] empty:hidden">
      {branch.started && (branch.seen > 0 || branch.achieved > 0) && (
        <p className={support}>{branchSentence(t, digits, name, branch, counts)}</p>
      )}
      {outlook()}
      {isUnaskedBranch(branch) && ask(t('growth.ask.cta'))}
    </Card>
  )
}

interface SideStepsProps {
  steps: readonly NodeState[]
  onOpenStep: (nodeKey: string) => void
}

function SideSteps({ steps, onOpenStep }: SideStepsProps) {
  const { t } = useGrowthText()
  if (steps.length === 0) return null
  return (
    <section>
      <Eyebrow as="h2" className="m-2">
        {t('growth.path.sideSteps')}
      </Eyebrow>
      <ListGroup>
        {steps.map(({ key, title, status }) => (
          <ListRow
            key={key}
            wrap
            title={<bdi>{title}</bdi>}
            trailing={<StatusBadge status={status} />}
            onClick={() => onOpenStep(key)}
          />
        ))}
      </ListGroup>
    </section>
  )
}
