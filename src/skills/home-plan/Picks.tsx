import { type ReactNode, useState } from 'react'
import { isolated } from '#lib/direction-overrides.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useWrite } from '#ui/use-write.ts'
import type { AssessmentResult, PlanPractice } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { readGrowthAgain, readPathAgain } from '../growth/keys.ts'
import { useSavedToast } from '../growth/saved-toast.ts'
import { counted } from '../growth/sentences.ts'
import { DoneTodayBadge } from '../growth/Widgets.tsx'
import { CheckButton, Instructions, NodeLink, PlanCard } from './PlanParts.tsx'
import { loggingPractice, practiceSubject } from './writes.ts'

interface PickProps {
  item: PlanPractice
  profileId: string
  /** When the newest entry about its step was made, as it was read together with the practice. */
  lastEventAt: string | null
  /** Another pick is being logged. */
  disabled: boolean
  onOpenStep: (branchKey: string, nodeKey: string) => void
}

/** A practice that counts as done today once it was logged here, until a newer read tells. */
function useDoneToday(read: PlanPractice) {
  const [doneOver, setDoneOver] = useState<PlanPractice | null>(null)
  const item = doneOver === read ? { ...read, doneToday: true } : read
  return { item, markDone: (isDone: boolean) => setDoneOver(isDone ? read : null) }
}

interface LogOptions extends PickProps {
  markDone: (isDone: boolean) => void
  onLogged?: () => void
}

/** What the button "We did it" does, on a card and in a sheet. */
function usePracticeLog({ item, profileId, markDone, ...options }: LogOptions) {
  const { t } = useGrowthText()
  const showSaved = useSavedToast(profileId)
  const log = useWrite<AssessmentResult>(practiceSubject(item), {
    about: isolated(item.title),
    failed: t('growth.today.logFailed'),
    onSaved({ result, isWanted }) {
      markDone(true)
      showSaved(result, () => {
        markDone(false)
        void readGrowthAgain()
      })
      if (isWanted) options.onLogged?.()
    },
  })
  return {
    button: {
      busy: log.isBusy,
      disabled: options.disabled,
      onClick: () =>
        void log.write({
          ...loggingPractice(skillsApi, profileId, item, options.lastEventAt),
          refresh: readPathAgain,
        }),
    },
    isStill: log.isStill,
    problem: !item.doneToday && <ProblemNotice tone="warning">{log.problem}</ProblemNotice>,
  }
}

function WeekLine({ item, children }: { item: PlanPractice; children?: ReactNode }) {
  const { t, digits } = useGrowthText()
  return (
    <div className="qu-beside min-h-tap">
      <MutedText>{t('growth.today.doneThisWeek', counted(digits, item.doneThisWeek))}</MutedText>
      {item.doneToday ? <DoneTodayBadge /> : children}
    </div>
  )
}

export function TodayPracticeCard(props: PickProps & { primary: boolean; heading: 'h3' | 'h4' }) {
  const { primary, heading, onOpenStep } = props
  const { t } = useGrowthText()
  const { item, markDone } = useDoneToday(props.item)
  const { button, problem } = usePracticeLog({ ...props, item, markDone })
  return (
    <>
      {problem}
      <PlanCard
        title={item.title}
        heading={heading}
        link={
          <NodeLink
            text={item.nodeTitle}
            onClick={() => onOpenStep(item.branchKey, item.nodeKey)}
          />
        }
      >
        <Instructions text={item.how} className="text-small" />
        <WeekLine item={item}>
          <CheckButton variant={primary ? 'primary' : 'outline'} {...button}>
            {t('growth.today.did')}
          </CheckButton>
        </WeekLine>
      </PlanCard>
    </>
  )
}

export function TodayPracticeRow(props: PickProps) {
  const { t, digits } = useGrowthText()
  const [isOpen, setOpen] = useState(false)
  const { item, markDone } = useDoneToday(props.item)
  const thisWeek = t('growth.today.doneThisWeek', counted(digits, item.doneThisWeek))
  return (
    <>
      <ListRow
        wrap
        title={<bdi>{item.title}</bdi>}
        caption={
          <>
            {item.nodeTitle && <bdi>{item.nodeTitle}</bdi>}
            {item.nodeTitle && t('growth.listSep')}
            {thisWeek}
          </>
        }
        trailing={item.doneToday && <Badge tone="sage">{t('growth.today.doneToday')}</Badge>}
        onClick={() => setOpen(true)}
      />
      {isOpen && (
        <PracticeSheet {...props} item={item} markDone={markDone} onClose={() => setOpen(false)} />
      )}
    </>
  )
}

function PracticeSheet({ onClose, ...props }: LogOptions & { onClose: () => void }) {
  const { item, onOpenStep } = props
  const { t } = useGrowthText()
  const { button, isStill, problem } = usePracticeLog({ ...props, onLogged: onClose })
  return (
    <DetailSheet
      kicker={t('growth.home.yourPicks')}
      title={<bdi>{item.title}</bdi>}
      busy={isStill}
      onClose={onClose}
      footer={
        !item.doneToday && (
          <CheckButton variant="primary" size="lg" block {...button}>
            {t('growth.today.did')}
          </CheckButton>
        )
      }
    >
      <div className="grid gap-3 pt-2.5">
        <NodeLink
          text={item.nodeTitle}
          onClick={() => {
            onClose()
            onOpenStep(item.branchKey, item.nodeKey)
          }}
        />
        <Instructions text={item.how} />
        <WeekLine item={item} />
        {problem}
      </div>
    </DetailSheet>
  )
}
