/*
 * Asks about a child's daily life with groups of chips and saves what was picked. The outer
 * component reads the section and shows a skeleton, the choices or a notice with a way on. The
 * inner one keeps the picks of each group until they are sent. After a save it moves on if that is
 * still wanted, and a recheck that runs on behind it decides the words of the toast.
 */
import { useId, useState } from 'react'
import { journeyApi, ownJourneyApi } from '#account/child/journey-api.ts'
import type { OverviewSection } from '#account/child/records.ts'
import { systemClock } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { useProfileNames } from '#journey/profile-names.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { ScreenFooter } from '#ui/screen/ScreenFooter.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { skillsApi } from '../api/skills-api.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { growthKeys } from '../growth/keys.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { counted } from '../growth/sentences.ts'
import { GrowthSkeleton } from '../growth/Widgets.tsx'
import {
  createLifeSaver,
  dailyLifeSection,
  type LifeGroup,
  lifeGroups,
  picksAfter,
} from './daily-life.ts'
import { QuestionsIntro } from './QuestionCard.tsx'

interface DailyLifeStepProps {
  personId: string
  name: string
  ageYears: number | null
  onDone: () => void
  onLater: () => void
}

/** The wizard's page about school and talking. Its answers set aside the steps of the map that do not fit. */
export function DailyLifeStep(props: DailyLifeStepProps) {
  const { personId, name, onLater } = props
  const { t } = useGrowthText()
  // Gives null when the overview lacks the section, so that the page ends in the notice and its
  // button.
  async function read() {
    const { sections } = await journeyApi.profileOverview(personId)
    return sections.find(({ key }) => key === dailyLifeSection) ?? null
  }
  const key = growthKeys.lifeSection(personId)
  const { state, data: section } = useGrowthLoader(key, read, { notNewest: null })

  // The notice waits until loading is over, and then covers every end without a section, a failed
  // read included.
  return (
    <>
      <QuestionsIntro titleAs="h1" title={t('life.title')}>
        {t('life.intro', { name: isolated(name) })}
      </QuestionsIntro>
      {state.status === 'loading' && <GrowthSkeleton count={2} />}
      {section && <LifeChoices {...props} section={section} />}
      {!section && state.status !== 'loading' && (
        <>
          <Notice role="status">{t('life.unavailable')}</Notice>
          <AppButton variant="primary" size="lg" onClick={onLater}>
            {t('life.next')}
          </AppButton>
        </>
      )}
    </>
  )
}

function LifeChoices({ section, ...props }: DailyLifeStepProps & { section: OverviewSection }) {
  const { personId, ageYears, onDone, onLater } = props
  const { t, digits } = useGrowthText()
  const { sectionTitle } = useProfileNames()
  // Choice keys by group. A group that nobody has touched has no entry, hence the empty lists
  // wherever it is read.
  const [picks, setPicks] = useState<Record<string, string[]>>({})
  // React calls `samePersonCheck` once, as the initializer, and keeps the function it returns. The
  // saver and the toast share that one check.
  const [isSamePerson] = useState(samePersonCheck)
  // Kept in state so that a new render makes no second saver: `save` and the later `recheck` go to
  // the same one.
  const [saver] = useState(() =>
    createLifeSaver(personId, {
      journey: ownJourneyApi(),
      skills: skillsApi,
      clock: systemClock,
      isSamePerson,
    }),
  )
  const groups = lifeGroups(section, ageYears)
  const saving = useWrite(`daily life of ${personId}`, {
    about: sectionTitle(section),
    failed: t('life.failed'),
    hasNoWords: true,
    // The page moves on without waiting for the recheck. The toast does not depend on `isWanted`,
    // so it can still come after the reader has gone elsewhere.
    onSaved({ isWanted }) {
      if (isWanted) onDone()
      void tellSaved()
    },
  })

  // The sign of `rise` picks the text and its size gives the number: 2 tells of two set aside, -2
  // of two back in, and 0 only that the answers are saved. The person is checked after the wait,
  // since the session may have changed in the meantime.
  async function tellSaved() {
    const rise = await saver.recheck()
    const key = rise === 0 ? 'life.saved' : rise > 0 ? 'life.setAside' : 'life.backIn'
    if (isSamePerson()) toast.success(t(key, counted(digits, Math.abs(rise))))
  }

  // Collects the keys in the order of the groups, whatever the order of the taps. With nothing
  // picked there is nothing to send, and the step counts as put off: `onLater` runs instead of
  // `onDone`.
  function save(): void {
    const keys = groups.flatMap(({ key }) => picks[key] ?? [])
    if (keys.length === 0) {
      onLater()
      return
    }
    void saving.write({
      carries: keys,
      second: 'nothing',
      send: () => saver.save(keys),
      // Tells whether the answers are already held. Each key that was sent must be among the
      // section's items: with two sent and one held this is false, while further items do no harm.
      async find() {
        const held = await journeyApi.sectionItems(personId, dailyLifeSection)
        return keys.every((key) => held.some(({ choiceKey }) => choiceKey === key))
      },
    })
  }

  return (
    <>
      <Card className="flex flex-col gap-4 pb-4">
        {groups.map((group) => (
          <GroupChips
            key={group.key}
            group={group}
            picks={picks[group.key] ?? []}
            disabled={saving.isStill}
            onPick={(key) =>
              setPicks((all) => ({
                ...all,
                [group.key]: picksAfter(section.catalog, group, all[group.key] ?? [], key),
              }))
            }
          />
        ))}
      </Card>
      <ScreenFooter isPadded>
        <PinnedFooter>
          <div className="grid grid-cols-[2fr_1fr] gap-2">
            <ProblemNotice tone="warning" className="col-span-2">
              {saving.problem}
            </ProblemNotice>
            <AppButton variant="primary" size="lg" busy={saving.isBusy} onClick={save}>
              {t('life.save')}
            </AppButton>
            <AppButton size="lg" disabled={saving.isStill} onClick={onLater}>
              {t('start.later')}
            </AppButton>
          </div>
        </PinnedFooter>
      </ScreenFooter>
    </>
  )
}

interface GroupChipsProps {
  group: LifeGroup
  picks: readonly string[]
  disabled: boolean
  onPick: (key: string) => void
}

function GroupChips({ group, picks, disabled, onPick }: GroupChipsProps) {
  const { t } = useGrowthText()
  const { groupLabel, choiceLabel } = useProfileNames()
  const id = useId()
  // One hint at most. The diagnosis group has its own, even if it takes several choices; any other
  // single-select group gets `false`, and no line at all.
  const hint =
    group.key === 'knows_diagnosis' ? 'life.diagnosisWhy' : !group.singleSelect && 'life.many'
  return (
    <fieldset aria-labelledby={id} className="min-w-0 border-hairline [&+&]:border-t [&+&]:pt-3.5">
      <SectionTitle id={id} className="text-body">
        {groupLabel(dailyLifeSection, group.key)}
      </SectionTitle>
      {hint && <MutedText>{t(hint)}</MutedText>}
      <div className="mt-2.5 flex flex-wrap gap-x-2 gap-y-3">
        {group.choices.map(({ key }) => (
          <Chip
            key={key}
            pressed={picks.includes(key)}
            disabled={disabled}
            onClick={() => onPick(key)}
          >
            {choiceLabel(dailyLifeSection, key)}
          </Chip>
        ))}
      </div>
    </fieldset>
  )
}
