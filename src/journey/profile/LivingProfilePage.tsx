/*
 * Chooses what the living profile shows from the address: a whole view, a section, or the overview
 * with its cards. `LivingProfilePage` settles the view first, and `ProfileSections`, which reads
 * the profile, is mounted when none of the views applies. Opening and closing go through the query
 * parameters, so the browser's back button walks the same path. Changes to photos and to the
 * person are handed up to the parent, while changes in a section cause the overview to be read
 * again.
 */
import { useTranslation } from 'react-i18next'
import { useLocation, useSearchParams } from 'react-router'
import type { Person } from '#account/child/records.ts'
import { TherapistsScreen } from '#care/lazy-screens.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { CareHistoryView } from '#lumeth/lazy-screens.ts'
import { growthSearchParams, growthView, talkingBranch } from '#skills/growth/query.ts'
import { GrowthPathPage } from '#skills/lazy-screens.ts'
import { lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { useNotNewest } from '#ui/status/NotNewest.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import type { ReloadPhotos } from '../photos/gallery-writes.ts'
import { PhotoGallery } from '../photos/PhotoGallery.tsx'
import type { PhotosState } from '../photos/use-person-photos.ts'
import { AbilitiesCard } from './AbilitiesCard.tsx'
import { IdentityEditor } from './IdentityEditor.tsx'
import { OverviewCards, OverviewSkeleton } from './OverviewCards.tsx'
import { careHistoryView, carerView, therapistsView, viewInForce } from './profile-rules.ts'
import { useLivingProfile } from './use-living-profile.ts'

/**
 * These three screens are loaded when they are first needed, apart from the code of the overview.
 */
const MedicationList = lazyScreen(() =>
  import('../medication/MedicationList.tsx').then((m) => m.MedicationList),
)
const SectionScreen = lazyScreen(() =>
  import('../sections/SectionEditor.tsx').then((m) => m.SectionScreen),
)
const FactsheetScreen = lazyScreen(() =>
  import('../factsheet/FactsheetScreen.tsx').then((m) => m.FactsheetScreen),
)

interface LivingProfilePageProps {
  person: Person
  photos: PhotosState
  onPhotosChanged: ReloadPhotos
  onPersonChanged: (person: Person) => void
  /**
   * Stands in the place of a view in the address, by the rules of `viewInForce`.
   */
  defaultView?: string
}

/** Every move adds to the history. `open` leaves the other parameters; null takes one away. */
function useProfileQuery() {
  const [query, setQuery] = useSearchParams()
  function open(changes: { section?: string | null; view?: string | null }) {
    // Works on a copy, so parameters not named in `changes` stay. With `?section=calms&view=x`,
    // `open({ view: null })` leads to `?section=calms`.
    const next = new URLSearchParams(query)
    for (const [name, value] of Object.entries(changes)) {
      if (value === null) next.delete(name)
      else next.set(name, value)
    }
    // The address changes before the screen does: a second tap in between must not add a step.
    setQuery(next, { replace: location.search.slice(1) === next.toString() })
  }
  return { query, setQuery, open }
}

export function LivingProfilePage({ defaultView, ...props }: LivingProfilePageProps) {
  const { person } = props
  const { query, setQuery, open } = useProfileQuery()
  const view = viewInForce(query, defaultView)
  const closeView = () => open({ view: null })

  if (view === carerView) {
    // Both parameters change in one call. Two calls would each start from the same `query`, and
    // the second would undo the first, besides adding a step to the history.
    const addInProfile = (section: string) => open({ section, view: null })
    return (
      <FactsheetScreen
        key={person.id}
        person={person}
        onBack={closeView}
        onAddInProfile={addInProfile}
      />
    )
  }
  if (view === careHistoryView) return <CareHistoryView personId={person.id} onBack={closeView} />
  if (view === growthView) {
    // Where the path is the page itself, a new entry would only show it once more.
    const close = () => setQuery({}, { replace: defaultView === growthView })
    return <GrowthPathPage person={person} onBack={close} />
  }
  if (view === therapistsView) {
    // Clears the whole query, so a section that was in the address does not open on the way back.
    return <TherapistsScreen person={person} onBack={() => setQuery({})} />
  }
  return <ProfileSections {...props} />
}

/** The overview, or the section that is open. */
function ProfileSections({
  person,
  photos,
  onPhotosChanged,
  onPersonChanged,
}: LivingProfilePageProps) {
  const { t } = useTranslation('journey')
  const { query, setQuery, open } = useProfileQuery()
  // The router gives every navigation a new key, also one that leads to the same address. Used as
  // the `key` of the identity editor, it makes the editor decide afresh whether to open.
  const { key: arrival } = useLocation()
  const profile = useLivingProfile(person.id)
  const { overview, reload } = profile

  const asked = query.get('section')
  // The page's own notice is held back while a section is asked for.
  useNotNewest(profile.isOld && !asked)
  // Undefined while the overview is missing and also for a key it does not list. An unknown
  // `?section=` therefore ends at the overview instead of an empty screen.
  const section = overview?.sections.find(({ key }) => key === asked)
  // The section may have changed its item count or its status, which the overview shows, so it is
  // read again on the way back.
  const closeSection = () => {
    open({ section: null })
    reload()
  }
  // Whoever is about to give a medicine waits for nothing else about the child.
  if (asked === 'medication' && (section || !overview)) {
    return <MedicationList person={person} onBack={closeSection} />
  }

  // Skeleton and failure appear only without any overview; a failed new read leaves the one
  // already held on screen.
  if (!overview) {
    if (profile.isLoading) return <OverviewSkeleton />
    return <ReadFailed message={t('profile.error')} onRetry={reload} />
  }

  // Stays undefined while the feature is off, and the cards and sections below then have no way to
  // offer the path.
  const openGrowthPath = featureFlags.skills()
    ? (branch?: string | null) => setQuery(growthSearchParams('path', branch))
    : undefined

  if (section) {
    return (
      <SectionScreen
        key={`${person.id}/${section.key}`}
        person={person}
        section={section}
        onBack={closeSection}
        onChanged={reload}
        onOpenGrowthPath={openGrowthPath}
      />
    )
  }

  return (
    <div className="flex flex-col gap-3">
      <PhotoGallery person={person} state={photos} onChanged={onPhotosChanged} />
      {/* The button of a toast may lead to this page while it is shown. */}
      <IdentityEditor key={arrival} person={person} onSaved={onPersonChanged} />
      <AbilitiesCard
        person={person}
        abilities={overview.abilities}
        onOpenGrowthPath={openGrowthPath && (() => openGrowthPath(talkingBranch))}
      />
      <OverviewCards {...profile} overview={overview} onOpen={open} />
    </div>
  )
}
