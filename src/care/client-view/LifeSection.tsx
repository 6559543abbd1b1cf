/*
 * Lists a family's answers about daily life for the practitioner. `LifeSection` loads the client's
 * overview and passes its context to `Answers`, which turns the stored values into words and
 * leaves out questions without any.
 */
import { useTranslation } from 'react-i18next'
import { useProfileNames } from '#journey/profile-names.ts'
import { isolated } from '#lib/direction-overrides.ts'
import type { ProfileContext } from '#skills/api/records.ts'
import { skillsApi } from '#skills/api/skills-api.ts'
import { growthKeys } from '#skills/growth/keys.ts'
import { useGrowthLoader } from '#skills/growth/loader.ts'
import { Loaded } from '#skills/screens.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'

/**
 * Each pair holds the field in the profile's context, then the group under which its labels are
 * found. The order here is the order on screen.
 */
const GROUPS = [
  ['schooling', 'schooling'],
  ['schoolSupport', 'school_support'],
  ['communicatesWith', 'communicates_with'],
  ['knowsDiagnosis', 'knows_diagnosis'],
] as const

interface LifeSectionProps {
  profileId: string
  name: string
}

/** What the family has answered about daily life, as far as we have words for it. */
export function LifeSection({ profileId, name }: LifeSectionProps) {
  // The whole overview is fetched, but under the key for daily life, and only `context` is used.
  const loader = useGrowthLoader(growthKeys.life(profileId), () => skillsApi.overview(profileId))
  return <Loaded {...loader}>{({ context }) => <Answers name={name} context={context} />}</Loaded>
}

function Answers({ name, context }: { name: string; context: ProfileContext | null }) {
  const { t } = useTranslation('skills')
  const { groupLabel, choiceLabel } = useProfileNames()
  // A field may hold one value, several or none: 'a' becomes ['a'], ['a', 'b'] stays as it is, and
  // null becomes an empty list. A value without a label yields '' and is dropped, so a group with
  // only such values disappears instead of showing a bare code.
  const answered = GROUPS.map(([field, group]) => ({
    group,
    words: [context?.[field] ?? []]
      .flat()
      .map((value) => choiceLabel('daily_life', `${group}_${value}`, ''))
      .filter(Boolean),
  })).filter(({ words }) => words.length > 0)

  return (
    <>
      <SecondaryText className="px-1">
        {t('practitioner.life.intro', { name: isolated(name) })}
      </SecondaryText>
      {answered.length === 0 ? (
        <Notice>{t('practitioner.life.empty')}</Notice>
      ) : (
        <>
          <ListGroup role="list">
            {answered.map(({ group, words }) => (
              <ListRow
                key={group}
                wrap
                role="listitem"
                title={groupLabel('daily_life', group)}
                caption={words.join(t('growth.listSep'))}
              />
            ))}
          </ListGroup>
          <MutedText className="px-2">{t('practitioner.life.familyOnly')}</MutedText>
        </>
      )}
    </>
  )
}
