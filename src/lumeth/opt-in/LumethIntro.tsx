/*
 * Introduces the opt-in and asks for consent: the continue button stays disabled until the box is
 * ticked. The component keeps nothing but that tick and leaves every next step to its callbacks.
 * OwnWindows adds a way to care that was agreed on earlier, if there is some.
 */
import { ShieldCheck } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Checkbox } from '#ui/controls/Checkbox.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { BodyText, MutedText, SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { OwnWindows } from './OwnWindows.tsx'

interface LumethIntroProps {
  onContinue: () => void
  onNotNow: () => void
  onOpenWindows: () => void
}

/** Nothing is sent from here: the child is switched on when the address is saved. */
export function LumethIntro({ onContinue, onNotNow, onOpenWindows }: LumethIntroProps) {
  const { t } = useTranslation('lumeth')
  // Starts unticked on each mount, so whoever leaves and comes back has to agree again. The tick
  // is not handed on: onContinue can only rely on the button having been enabled.
  const [agrees, setAgrees] = useState(false)
  return (
    <div className="flex flex-col gap-3 pt-2">
      <SectionTitle className="text-display">{t('intro.title')}</SectionTitle>
      <BodyText>{t('intro.body1')}</BodyText>
      <SecondaryText>{t('intro.body2')}</SecondaryText>
      <Notice tone="sage" icon={<ShieldCheck size={20} />}>
        {t('intro.consent')}
      </Notice>
      <Checkbox checked={agrees} onChange={setAgrees}>
        {t('intro.consentCheck')}
      </Checkbox>
      <MutedText>{t('intro.minimum')}</MutedText>
      <AppButton variant="primary" size="lg" disabled={!agrees} onClick={onContinue}>
        {t('intro.continue')}
      </AppButton>
      <AppButton variant="text" onClick={onNotNow}>
        {t('intro.notNow')}
      </AppButton>
      <OwnWindows onOpen={onOpenWindows} />
    </div>
  )
}
