/*
 * Shows one row for each fact that is missing, and each row leads to where it can be filled in.
 * With nothing missing, the title says so and the button to the list becomes the primary one. The
 * component has no state: `missing` alone decides which of the two is shown, and presses go out
 * through the callbacks.
 */
import { Cake, MapPin, Speech, Volume2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import type { MissingFact } from '../api/records.ts'
import { OwnWindows } from './OwnWindows.tsx'

/**
 * The same keys pick the row titles under `missing.`, so a new kind of fact needs both an icon
 * here and a text there.
 */
const MISSING_FACT_ICONS = {
  location: <MapPin />,
  talks_understands: <Speech />,
  bothers: <Volume2 />,
  age: <Cake />,
}

interface MissingFactsStepProps {
  missing: MissingFact[]
  /**
   * The row for "location" goes to onOpenAddress instead, although the type would allow that key
   * here.
   */
  onOpenSection: (key: MissingFact) => void
  onOpenAddress: () => void
  onSeeList: () => void
  onOpenWindows: () => void
}

/** What the profile lacks before other families can be matched with this one. */
export function MissingFactsStep({
  missing,
  onOpenSection,
  onOpenAddress,
  onSeeList,
  onOpenWindows,
}: MissingFactsStepProps) {
  const { t } = useTranslation('lumeth')
  // An empty array counts as complete. A caller that is still reading the facts must not pass one
  // meanwhile, or the title would call the family listed too early.
  const isListed = missing.length === 0
  return (
    <div className="flex flex-col gap-3 pt-2">
      <SectionTitle className="text-display">
        {t(isListed ? 'missing.listed' : 'missing.title')}
      </SectionTitle>
      {!isListed && (
        <>
          <SecondaryText>{t('missing.body')}</SecondaryText>
          <ListGroup variant="list">
            {missing.map((key) => (
              <ListRow
                key={key}
                wrap
                icon={MISSING_FACT_ICONS[key]}
                title={t(`missing.${key}`)}
                caption={t('missing.open')}
                onClick={() => (key === 'location' ? onOpenAddress() : onOpenSection(key))}
              />
            ))}
          </ListGroup>
        </>
      )}
      <AppButton variant={isListed ? 'primary' : 'outline'} size="lg" onClick={onSeeList}>
        {t('missing.seeList')}
      </AppButton>
      <OwnWindows onOpen={onOpenWindows} />
    </div>
  )
}
