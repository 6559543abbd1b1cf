import { ChevronRight } from 'lucide-react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import type { BranchOverview, NodeState } from '../api/records.ts'
import {
  allStepsNotDue,
  isBranchAllSeen,
  isBranchClosed,
  isUnaskedBranch,
} from '../growth/branches.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { BranchLane } from './BranchLane.tsx'

const PRESSABLE =
  'block w-full rounded-[inherit] px-4 text-start transition-colors duration-fast -outline-offset-2 hover:bg-page active:bg-cream-warm'

interface BranchCardProps {
  branch: BranchOverview
  steps: readonly NodeState[]
  rtl: boolean
  /** What the child does on this branch, in one line. */
  does: string | null
  awaiting: boolean
  onOpen: () => void
  /** Null for somebody who may not answer. */
  onAsk: (() => void) | null
}

export function BranchCard({ branch, steps, rtl, does, awaiting, onOpen, onAsk }: BranchCardProps) {
  const { t } = useGrowthText()
  const isLater = allStepsNotDue(branch)
  const isClosed = isBranchClosed(branch)
  const isUnasked = isUnaskedBranch(branch)
  const line = isBranchAllSeen(branch) && !isClosed ? t('growth.map.allSeen') : does
  const lane = { steps, branch, rtl }

  const header = (
    <>
      <span className="flex items-center gap-2">
        <span
          className={`min-w-0 flex-1 break-words leading-tight ${isLater ? 'font-medium text-text-muted' : 'font-bold text-heading'}`}
        >
          <bdi>{branch.title}</bdi>
        </span>
        {isLater && <span className="text-caption text-text-muted">{t('growth.map.later')}</span>}
        {!isUnasked && (
          <ChevronRight
            aria-hidden="true"
            size={18}
            className="-me-1 flex-none text-text-faint rtl:-scale-x-100"
          />
        )}
      </span>
      {branch.started && !isLater && line && (
        <span className="block text-caption text-text-muted ltr:first-letter:uppercase">
          {line}
        </span>
      )}
    </>
  )

  if (isUnasked) {
    return (
      <>
        <div className="px-4 pt-3.5">
          {header}
          <BranchLane {...lane} dashed />
        </div>
        <BranchActionRow line={t('growth.unasked')} cta={t('growth.ask.cta')} onClick={onAsk} />
      </>
    )
  }
  if (awaiting || branch.searching) {
    return (
      <>
        <button type="button" className={`${PRESSABLE} pt-3.5`} onClick={onOpen}>
          {header}
          <BranchLane {...lane} branch={awaiting ? { ...branch, nextNode: null } : branch} />
        </button>
        <BranchActionRow
          line={t(awaiting ? 'growth.oneMore' : 'growth.searching')}
          cta={t(awaiting ? 'growth.answer' : 'growth.searchAsk')}
          onClick={onAsk}
        />
      </>
    )
  }
  return (
    <button
      type="button"
      className={`${PRESSABLE} ${isLater ? 'py-4' : 'py-3.5'}`}
      onClick={onOpen}
    >
      {header}
      {!isLater && <BranchLane {...lane} dashed={!branch.started} pin={!isClosed} />}
      {isClosed && (
        <span className="block text-small font-medium text-success-text">{t('growth.closed')}</span>
      )}
      {!isClosed && branch.nextTitle && (
        <span className="block break-words text-small">
          <b className="font-semibold text-honey-deep">{t('growth.nextLabel')}</b>{' '}
          <bdi>{branch.nextTitle}</bdi>
        </span>
      )}
    </button>
  )
}

interface BranchActionRowProps {
  line: string
  cta: string
  onClick: (() => void) | null
}

function BranchActionRow({ line, cta, onClick }: BranchActionRowProps) {
  return (
    <div className="qu-beside px-4 pb-3.5 pt-1">
      <MutedText>{line}</MutedText>
      {onClick && (
        <AppButton className="text-small" onClick={onClick}>
          {cta}
        </AppButton>
      )}
    </div>
  )
}
