import { CalendarClock } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { Persona } from '#core/persona/model.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { ScreenFooter } from '#ui/screen/ScreenFooter.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'

const DELETION_CONSEQUENCES = {
  guardian: {
    goes: ['deletion.familyGoes1', 'deletion.familyGoes2', 'deletion.familyGoes3'],
    stays: ['deletion.familyStays1'],
    otherStays: 'deletion.otherStaysFamily',
  },
  practitioner: {
    goes: ['deletion.practGoes1', 'deletion.practGoes2', 'deletion.practGoes3'],
    stays: ['deletion.practStays1', 'deletion.practStays2'],
    otherStays: 'deletion.otherStaysPractitioner',
  },
} as const

interface ExplainStepProps {
  persona: Persona
  /** What becomes of the account's other persona. */
  other: 'stays' | 'goes' | 'none'
  onContinue: () => void
  onKeep: () => void
}

export function ExplainStep({ persona, other, onContinue, onKeep }: ExplainStepProps) {
  const { t } = useTranslation('settings')
  const { goes, stays, otherStays } = DELETION_CONSEQUENCES[persona]
  const extent = {
    stays: otherStays,
    goes: 'deletion.otherGoes',
    none: 'deletion.lastPersona',
  } as const
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds nothing to focus. */}
      <div tabIndex={0} className="flex-1 space-y-3 px-gutter pb-6 pt-3">
        <Notice tone={other === 'stays' ? 'info' : 'warning'}>{t(extent[other])}</Notice>
        <Consequences title={t('deletion.goesTitle')} lines={goes.map((key) => t(key))} />
        <Consequences title={t('deletion.staysTitle')} lines={stays.map((key) => t(key))} />
        <Notice tone="sage" icon={<CalendarClock size={20} />}>
          <strong>{t('deletion.grace')}</strong> {t('deletion.graceMore')}
        </Notice>
        <MutedText className="px-1">{t('deletion.otpNote')}</MutedText>
      </div>
      <ScreenFooter>
        <PinnedFooter>
          <AppButton variant="danger-outline" size="lg" block onClick={onContinue}>
            {t('deletion.continue')}
          </AppButton>
          <AppButton variant="text" block className="mt-1" onClick={onKeep}>
            {t('deletion.keep')}
          </AppButton>
        </PinnedFooter>
      </ScreenFooter>
    </>
  )
}

function Consequences({ title, lines }: { title: string; lines: string[] }) {
  return (
    <Card>
      <h2 className="font-bold text-heading">{title}</h2>
      <ul className="mt-1.5 list-disc space-y-1 ps-5 text-text-secondary marker:text-sage">
        {lines.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
    </Card>
  )
}
