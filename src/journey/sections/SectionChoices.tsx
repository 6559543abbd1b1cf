import { Check } from 'lucide-react'
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import type { CatalogueChoice, OverviewSection, ProfileItem } from '#account/child/records.ts'
import { lookUp } from '#lib/look-up.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { useWrite } from '#ui/use-write.ts'
import { useProfileNames } from '../profile-names.ts'
import {
  catalogueSiblings,
  dailyLifeGroupBranches,
  groupCatalogue,
  isSingleSelect,
  visibleCatalogue,
} from './catalogue-rules.ts'
import type { SectionItems } from './section-items.ts'

interface SectionChoicesProps {
  personId: string
  section: OverviewSection
  items: readonly ProfileItem[]
  toggle: (choiceKey: string) => ReturnType<SectionItems['toggle']>
  onChanged: () => void
  onOpenGrowthPath?: (branch: string | null) => void
}

export function SectionChoices(props: SectionChoicesProps) {
  const { personId, section, items, toggle, onChanged, onOpenGrowthPath } = props
  const { t } = useTranslation(['journey', 'skills'])
  const { choiceLabel, groupLabel, sectionTitle } = useProfileNames()
  const id = useId()
  const choosing = useWrite<unknown, Record<string, boolean>>(
    `choices of ${personId}/${section.key}`,
    {
      about: sectionTitle(section),
      failed: t('profile.choiceFailed'),
      onSaved: onChanged,
      hasNoWords: true,
    },
  )

  const held = new Map(items.map((item) => [item.choiceKey, item]))
  const groups = groupCatalogue(visibleCatalogue(section.catalog, (key) => held.has(key)))
  const ungrouped = groups.find(([group]) => group === '')?.[1]
  const grouped = groups.filter(([group]) => group !== '')
  const hint = (isSingle: boolean) => t(isSingle ? 'profile.groupHint' : 'profile.anyNumberHint')

  const chips = (choices: CatalogueChoice[], role?: 'radio') => (
    <div className="flex flex-wrap gap-x-2 gap-y-3">
      {choices.map(({ key }) => {
        const isHeld = catalogueSiblings(section.catalog, key).some((one) => held.has(one))
        return (
          <Chip
            key={key}
            role={role}
            pressed={isHeld}
            icon={isHeld && <Check />}
            // Not `disabled`, which would take the keyboard's place away at every choice.
            aria-disabled={choosing.isStill}
            onClick={() => void choosing.write(toggle(key))}
            className="whitespace-normal rounded-card py-1 text-start leading-tight transition aria-disabled:opacity-60"
          >
            {choiceLabel(section.key, key)}
          </Chip>
        )
      })}
    </div>
  )

  return (
    <Card data-testid="profile-choices" className="flex flex-col gap-4 pb-4">
      {ungrouped && (
        // biome-ignore lint/a11y/useSemanticElements: these are buttons, not the fields of a form.
        <div role="group" aria-labelledby={id} className="flex flex-col gap-3">
          <MutedText id={id}>{t('profile.choicesLabel')}</MutedText>
          {chips(ungrouped)}
        </div>
      )}
      {grouped.length > 0 && !section.groups?.length && (
        <MutedText className="-mb-1">{hint(section.exclusiveGroups)}</MutedText>
      )}
      {grouped.map(([group, choices]) => {
        const isSingle = isSingleSelect(section, group)
        const label = groupLabel(section.key, group)
        const isFromPath = choices.some(({ key }) => held.get(key)?.source === 'skills')
        return (
          // biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles take a name.
          <div
            key={group}
            data-testid={`profile-group-${group}`}
            role={isSingle ? 'radiogroup' : 'group'}
            aria-label={label}
            className="flex flex-col gap-2.5 border-hairline [div+&]:border-t [div+&]:pt-3.5"
          >
            <div>
              <SectionTitle className="text-body">{label}</SectionTitle>
              {section.groups?.some(({ key }) => key === group) && (
                <MutedText>{hint(isSingle)}</MutedText>
              )}
            </div>
            {chips(choices, isSingle ? 'radio' : undefined)}
            {onOpenGrowthPath && isFromPath && (
              <MutedText
                data-testid={`profile-source-${group}`}
                className="-mb-1.5 flex flex-wrap items-center"
              >
                {t('skills:growth.fromPath')}
                <AppButton
                  variant="text"
                  size="sm"
                  onClick={() => onOpenGrowthPath(lookUp(dailyLifeGroupBranches, group) ?? null)}
                >
                  {t('skills:growth.seePath')}
                </AppButton>
              </MutedText>
            )}
          </div>
        )
      })}
      <ProblemNotice tone="warning">{choosing.problem}</ProblemNotice>
    </Card>
  )
}
