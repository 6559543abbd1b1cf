import { type ReactNode, useState } from 'react'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import type { PlanPractice } from '../api/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { counted } from '../growth/sentences.ts'
import { DoneTodayBadge } from '../growth/Widgets.tsx'
import { CheckButton, Instructions, NodeLink, PlanCard } from './PlanParts.tsx'

interface PickProps {
  item: PlanPractice
  busy: boolean
  /** Another pick is being logged. */
  disabled: boolean
  /** Tells whether it was saved. */
  onDid: () => Promise<boolean>
  onOpenStep: (branchKey: string, nodeKey: string) => void
}

export function LogFailedNotice() {
  const { t } = useGrowthText()
  return (
    <Notice tone="warning" role="alert">
      {t('growth.today.logFailed')}
    </Notice>
  )
}

function WeekLine({ item, children }: { item: PlanPractice; children?: ReactNode }) {
  const { t, digits } = useGrowthText()
  return (
    <div className="flex min-h-tap items-center justify-between gap-3">
      <MutedText>{t('growth.today.doneThisWeek', counted(digits, item.doneThisWeek))}</MutedText>
      {item.doneToday ? <DoneTodayBadge /> : children}
    </div>
  )
}

export function TodayPracticeCard(props: PickProps & { primary: boolean; heading: 'h3' | 'h4' }) {
  const { item, busy, disabled, primary, heading, onDid, onOpenStep } = props
  const { t } = useGrowthText()
  return (
    <PlanCard
      title={item.title}
      heading={heading}
      link={
        <NodeLink text={item.nodeTitle} onClick={() => onOpenStep(item.branchKey, item.nodeKey)} />
      }
    >
      <Instructions text={item.how} className="text-small" />
      <WeekLine item={item}>
        <CheckButton
          variant={primary ? 'primary' : 'outline'}
          busy={busy}
          disabled={disabled}
          onClick={onDid}
        >
          {t('growth.today.did')}
        </CheckButton>
      </WeekLine>
    </PlanCard>
  )
}

export function TodayPracticeRow(props: PickProps & { failed: boolean }) {
  const { item, busy, disabled, failed, onDid, onOpenStep } = props
  const { t, digits } = useGrowthText()
  const [isOpen, setOpen] = useState(false)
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
        <DetailSheet
          kicker={t('growth.home.yourPicks')}
          title={<bdi>{item.title}</bdi>}
          busy={busy}
          onClose={() => setOpen(false)}
          footer={
            !item.doneToday && (
              <CheckButton
                variant="primary"
                size="lg"
                block
                busy={busy}
                disabled={disabled}
                onClick={async () => setOpen(!(await onDid()))}
              >
                {t('growth.today.did')}
              </CheckButton>
            )
          }
        >
          <div className="grid gap-3 pt-2.5">
            <NodeLink
              text={item.nodeTitle}
              onClick={() => {
                setOpen(false)
                onOpenStep(item.branchKey, item.nodeKey)
              }}
            />
            <Instructions text={item.how} />
            <WeekLine item={item} />
            {failed && <LogFailedNotice />}
          </div>
        </DetailSheet>
      )}
    </>
  )
}
