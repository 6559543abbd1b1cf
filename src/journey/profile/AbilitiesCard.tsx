/*
 * Shows the question about talking and saves the family's answer as soon as it is chosen. The
 * answer goes out through `useWrite`, and `keep` merges what the service says into the cached
 * overview, whether it comes from the write's own answer or from looking it up afterwards. While
 * the write is under way the card shows the chosen value and is disabled; afterwards it shows the
 * `abilities` it is given.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import type { Abilities, Person, ProfileOverview, Talks } from '#account/child/records.ts'
import { changeHeld } from '#core/cache/held-reads.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useWrite } from '#ui/use-write.ts'
import { AbilitiesQuestion } from '../AbilitiesQuestion.tsx'

interface AbilitiesCardProps {
  person: Person
  abilities: Abilities
  onOpenGrowthPath?: () => void
}

export function AbilitiesCard({ person, abilities, onOpenGrowthPath }: AbilitiesCardProps) {
  const { t } = useTranslation(['journey', 'skills'])
  const cache = useQueryClient()
  const queryKey = queryKeys.journey.overview(person.id)

  // Merges into the held abilities, so that fields which `changes` does not name survive, as do
  // the other parts of the overview.
  const keep = (changes: Partial<Abilities>) =>
    changeHeld<ProfileOverview>(cache, queryKey, (held) => ({
      ...held,
      abilities: { ...held.abilities, ...changes },
    }))

  const saving = useWrite<unknown, Talks>(`talking of ${person.id}`, {
    about: t('profile.abilities.talksQ'),
    failed: t('profile.abilities.failed'),
    hasNoWords: true,
  })
  const save = (talks: Talks) => {
    const api = ownJourneyApi()
    void saving.write({
      carries: talks,
      second: 'nothing',
      async send() {
        const saved = await api.updateAbilities(person.id, { talks })
        // If the answer leaves `talks` out, the value sent is kept. Setting `talksRecordedBy` to
        // 'family' also takes away the note about the growth path, which needs 'skills' there.
        await keep({ talks: saved.talks ?? talks, talksRecordedBy: 'family' })
      },
      async find() {
        const stored = (await api.profileOverview(person.id)).abilities
        // Everything stored is kept even if it is not what was sent, so the card falls back to
        // what the service holds when this look-up returns false.
        await keep(stored)
        return stored.talks === talks
      },
      refresh: () => cache.invalidateQueries({ queryKey }),
    })
  }

  const { talksRecordedBy } = abilities
  // `isStill` is asked first: once the write has ended, `carries` may no longer hide the value
  // from the overview.
  const talks = (saving.isStill && saving.carries) || abilities.talks
  // Needs both a way to open the path and a value recorded by 'skills'. Without a value for
  // `talks` the unanswered text takes its place below.
  const pathNote = onOpenGrowthPath && talksRecordedBy === 'skills' && (
    <MutedText className="-my-1.5 flex flex-wrap items-center">
      {t('skills:growth.fromPath')}
      <AppButton variant="text" size="sm" onClick={onOpenGrowthPath}>
        {t('skills:growth.seePath')}
      </AppButton>
    </MutedText>
  )
  return (
    <section data-testid="profile-abilities" className="flex flex-col gap-2">
      <AbilitiesQuestion
        talks={talks}
        onTalks={save}
        disabled={saving.isStill}
        talksNote={talks ? pathNote : <MutedText>{t('profile.abilities.unanswered')}</MutedText>}
      />
      <ProblemNotice tone="warning">{saving.problem}</ProblemNotice>
    </section>
  )
}
