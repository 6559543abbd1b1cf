/*
 * Draws the part of the profile below the identity and the abilities: how much is recorded,
 * suggestions to accept or decline, and rows leading to the carer's view, the sections and further
 * views. It keeps no state: the overview, status and suggestions come in as props, and a tap goes
 * out through `onOpen` or `answer`. Coverage, row colour and captions are derived from the
 * overview and the status together, by the shared profile rules. `OverviewSkeleton` holds the
 * place until there is an overview.
 */
import {
  ClipboardList,
  CloudLightning,
  Feather,
  Hand,
  Heart,
  House,
  type LucideIcon,
  Pill,
  ShieldAlert,
  Speech,
  Sprout,
  SunMoon,
  UsersRound,
} from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { OverviewSection, ProfileOverview } from '#account/child/records.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { lookUp } from '#lib/look-up.ts'
import { CareHistoryEntryRow } from '#lumeth/screens.ts'
import { growthView } from '#skills/growth/query.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow, RowTile } from '#ui/lists/ListRow.tsx'
import { ProgressBar } from '#ui/status/ProgressBar.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { BodyText, Eyebrow, MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useProfileNames } from '../profile-names.ts'
import {
  careHistoryView,
  carerView,
  coverageOf,
  isSectionAnswered,
  takesNoMedication,
  therapistsView,
} from './profile-rules.ts'
import type { LivingProfile } from './use-living-profile.ts'

/**
 * Keyed by the section keys of the service. A key missing here still gets a row, with the house
 * from `sectionIcon`.
 */
const SECTION_ICONS: Record<string, LucideIcon> = {
  talks_understands: Speech,
  bothers: CloudLightning,
  calms: Feather,
  likes: Heart,
  day_and_night: SunMoon,
  does_alone: Hand,
  watch_out: ShieldAlert,
  medication: Pill,
}

function sectionIcon(key: string) {
  const Icon = lookUp(SECTION_ICONS, key) ?? House
  return <Icon />
}

/**
 * Takes its types from the profile hook, so the page can spread the whole profile into this
 * component and a change to `answer` there is noticed here.
 */
interface OverviewCardsProps extends Pick<LivingProfile, 'status' | 'suggestions' | 'answer'> {
  overview: ProfileOverview
  /**
   * One of the two names, never both: the page writes it into the address, so `{ section: 'calms'
   * }` becomes `?section=calms`.
   */
  onOpen: (target: { section: string } | { view: string }) => void
}

/** How much is recorded, what might be, and the ways to all of it. */
export function OverviewCards({
  overview,
  status,
  suggestions,
  answer,
  onOpen,
}: OverviewCardsProps) {
  const { t, i18n } = useTranslation(['journey', 'skills', 'care'])
  // For text only. The progress bar needs the plain numbers `filled` and `total`, since localized
  // digits are strings.
  const digits = (value: number) => localizeDigits(value, i18n.language)
  const { filled, total } = coverageOf(overview, status)
  // One sentence serves as the heading and as the bar's spoken label and value, so they cannot
  // disagree.
  const coverage = t('profile.coverage', { filled: digits(filled), total: digits(total) })
  const { sectionTitle } = useProfileNames()

  // The order matters: a child who takes no medication may have a section with `itemCount` 0,
  // which would otherwise read as not added yet. With 3 items the caption gets `n` as the text "3"
  // in the digits of the language; as `n` is not i18next's `count`, it does not choose a plural
  // form.
  function captionOf(section: OverviewSection) {
    if (takesNoMedication(section, status)) return t('medication.none.title')
    if (section.itemCount > 0) return t('profile.itemCount', { n: digits(section.itemCount) })
    return t('profile.notAddedYet')
  }

  // Growth and therapists share one flag and appear or vanish together, while the care history row
  // has its own. Sections keep the order in which the overview lists them, and their tile turns
  // sage by `isSectionAnswered`, not by the item count alone. Suggested values are isolated with
  // `bdi`, so text in the other writing direction does not disturb what surrounds it.
  return (
    <>
      <Card className="flex flex-col gap-2">
        <SectionTitle className="text-body">{coverage}</SectionTitle>
        <ProgressBar value={filled} total={total} aria-label={coverage} aria-valuetext={coverage} />
        <MutedText>{t('profile.coverageNote')}</MutedText>
      </Card>

      {suggestions.map(({ id, value }) => (
        <Card key={id} tone="info" data-testid="fact-suggestion" className="flex flex-col gap-1">
          <Eyebrow className="text-info-text">{t('profile.suggested')}</Eyebrow>
          <BodyText className="[overflow-wrap:anywhere]">
            <bdi>
              <Dialled text={value} />
            </bdi>
          </BodyText>
          <div className="mt-1 flex flex-wrap gap-2">
            <AppButton size="sm" className="bg-card" onClick={() => void answer(id, 'accept')}>
              {t('profile.suggestAccept')}
            </AppButton>
            <AppButton size="sm" variant="text" onClick={() => void answer(id, 'decline')}>
              {t('profile.suggestDecline')}
            </AppButton>
          </div>
        </Card>
      ))}

      <Card tone="sage" padded={false}>
        <ListRow
          wrap
          leading={
            <RowTile className="bg-sage-text text-on-dark">
              <ClipboardList />
            </RowTile>
          }
          title={<span className="font-bold text-sage-text">{t('factsheet.title')}</span>}
          caption={t('factsheet.generated')}
          onClick={() => onOpen({ view: carerView })}
          className="py-3 hover:bg-transparent"
        />
      </Card>

      {featureFlags.skills() && (
        <ListGroup variant="list">
          <ListRow
            data-testid="growth-entry"
            wrap
            icon={<Sprout />}
            title={t('skills:growth.title')}
            caption={t('skills:growth.entryCaption')}
            onClick={() => onOpen({ view: growthView })}
          />
          <ListRow
            data-testid="therapists-entry"
            wrap
            icon={<UsersRound />}
            title={t('care:family.title')}
            caption={t('care:family.entryCaption')}
            onClick={() => onOpen({ view: therapistsView })}
          />
        </ListGroup>
      )}

      <ListGroup variant="list">
        {overview.sections.map((section) => (
          <ListRow
            key={section.key}
            wrap
            icon={sectionIcon(section.key)}
            tileTone={isSectionAnswered(section, status) ? 'sage' : 'cream'}
            title={sectionTitle(section)}
            caption={captionOf(section)}
            onClick={() => onOpen({ section: section.key })}
          />
        ))}
        {featureFlags.lumeth() && (
          <CareHistoryEntryRow onOpen={() => onOpen({ view: careHistoryView })} />
        )}
      </ListGroup>
    </>
  )
}

/**
 * Only the outer element speaks, with one loading label; the grey shapes have no text of their
 * own. Their numbers serve as keys for lists that never change, so they carry no data.
 */
export function OverviewSkeleton() {
  const { t } = useTranslation('journey')
  return (
    <div role="status" aria-busy="true" aria-label={t('loading')} className="flex flex-col gap-3">
      <Card>
        <div className="qu-skeleton h-4 w-1/3 rounded-tail" />
        <div className="mt-4 flex gap-2">
          {[1, 2, 3].map((place) => (
            <div key={place} className="qu-skeleton size-[4.5rem] rounded-field" />
          ))}
        </div>
      </Card>
      <Card className="py-6">
        <div className="qu-skeleton h-4 rounded-tail" />
      </Card>
      {[1, 2, 3, 4].map((place) => (
        <div key={place} className="qu-skeleton h-[3.75rem] rounded-field" />
      ))}
    </div>
  )
}
