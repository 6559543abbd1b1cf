/*
 * Shows what another family shares about its child: the photos first, then each section as a group
 * of chips. readProfile turns one kind of failure into null, so the view can tell a profile that
 * is not loaded yet from one that is no longer shared. Other failures stay with the loader, whose
 * state Loaded presents.
 */
import { useTranslation } from 'react-i18next'
import { useProfileNames } from '#journey/profile-names.ts'
import { itemText } from '#journey/sections/item-label.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { LumethUnavailableError } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { ProfileSection } from '../api/records.ts'
import { lumethKeys } from '../keys.ts'
import { PhotoGrid } from '../parts/PhotoGrid.tsx'

interface SharedProfileViewProps {
  personId: string
  /** Stands in the title until the child's own name is known. */
  parentName: string | null
  onBack: () => void
}

/** Null, and no failure, for a profile that is no longer shared: it must not stay on the screen. */
const readProfile = (personId: string) =>
  lumethApi.sharedProfile(personId).catch((failure: unknown) => {
    // Only this type of error becomes a value. If the rest were swallowed too, a lost network
    // would be presented as a connection that has ended.
    if (failure instanceof LumethUnavailableError) return null
    throw failure
  })

export function SharedProfileView({ personId, parentName, onBack }: SharedProfileViewProps) {
  const { t } = useTranslation('lumeth')
  const read = () => readProfile(personId)
  const { data: profile, ...loader } = useLoader(lumethKeys.sharedProfile(personId), read)
  // `||` and not `??`, so that an empty first name also gives way to the parent's name, and an
  // empty parent's name to the general wording.
  const name = profile?.person.firstName || parentName || t('card.someFamily')
  // The warning below compares with null strictly: undefined means that nothing has been loaded
  // yet, and must not be announced as a profile withdrawn.
  return (
    <div className="flex flex-col gap-3">
      <ScreenHeader
        title={t('shared.title', { name: isolated(name) })}
        onBack={onBack}
        backLabel={t('shared.back')}
      />
      <Notice>{t('shared.intro')}</Notice>
      <Loaded {...loader} lines={4} loading={t('list.loading')} failed={t('shared.error')} />
      {profile === null && (
        <Notice tone="warning" role="alert">
          {t('shared.notConnected')}
        </Notice>
      )}
      {profile && profile.photos.length > 0 && (
        <Card className="space-y-2">
          <SectionTitle className="text-body">{t('shared.photos')}</SectionTitle>
          <PhotoGrid photoRefs={profile.photos.map(({ photoRef }) => photoRef)} />
        </Card>
      )}
      {profile?.sections.map((section) => (
        <SharedSection key={section.key} section={section} />
      ))}
    </div>
  )
}

function SharedSection({ section: { key, items } }: { section: ProfileSection }) {
  const { t } = useTranslation('lumeth')
  const { sectionTitle, choiceLabel } = useProfileNames()
  // A choice is looked up together with the section's key, as choiceLabel takes both; an item
  // without one gets its text from itemText.
  const texts = items.map((item) =>
    item.choiceKey ? choiceLabel(key, item.choiceKey) : itemText(item),
  )
  // The Set reduces equal texts to one chip, which also keeps the text fit to be a React key: two
  // items that both read `Tea` give a single chip. Each text stands in a `bdi`, so its writing
  // direction does not disturb its surroundings.
  return (
    <Card className="space-y-2">
      <SectionTitle className="text-body">{sectionTitle({ key, name: key })}</SectionTitle>
      {items.length === 0 && <MutedText>{t('shared.empty')}</MutedText>}
      <div className="flex flex-wrap gap-1.5 empty:hidden">
        {[...new Set(texts)].map((text) => (
          <Chip
            key={text}
            tone="sage"
            className="whitespace-normal rounded-card py-1 leading-snug [overflow-wrap:anywhere]"
          >
            <bdi>
              <Dialled text={text} />
            </bdi>
          </Chip>
        ))}
      </div>
    </Card>
  )
}
