import { useEffect, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useSearchParams } from 'react-router'
import type { Person, PersonPhoto } from '#account/child/records.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { LumethArea } from '#lumeth/lazy-screens.ts'
import { growthView } from '#skills/growth/query.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText, ScreenTitle } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useJourneyImageUrl, useLoadFailure } from '../images.ts'
import { displayNameOf, personAge } from '../person.ts'
import { type PhotosState, usePersonPhotos } from '../photos/use-person-photos.ts'
import { LivingProfilePage } from '../profile/LivingProfilePage.tsx'
import { viewInForce } from '../profile/profile-rules.ts'
import {
  areaAt,
  arrivalQuery,
  type JourneyArea,
  readJourneyArea,
  writeJourneyArea,
} from './journey-area.ts'

interface JourneyHomeProps {
  person: Person
  today: boolean
  onPersonChanged: (person: Person) => void
}

export function JourneyHome({ person, today, onPersonChanged }: JourneyHomeProps) {
  const { t } = useTranslation(['journey', 'lumeth'])
  const [query, setQuery] = useSearchParams()
  const { pathname } = useLocation()
  const hasLumeth = featureFlags.lumeth()
  const { state: photos, reload } = usePersonPhotos(person.id)
  const defaultView = today ? growthView : undefined
  // Peer care knows its own views.
  const lumethView = hasLumeth && query.get('area') === 'lumeth' ? query.get('view') : null
  const screen = lumethView ?? viewInForce(query, defaultView) ?? query.get('section')
  const place = { query, isInside: screen !== null, today, hasLumeth }
  const { area, drawsTop, hasSwitch } = areaAt(place)
  const page = useInnerScreens(screen)

  // biome-ignore lint/correctness/useExhaustiveDependencies: later on, a step back must not be led to the remembered area.
  useEffect(() => {
    const instead = arrivalQuery(place, readJourneyArea())
    if (instead !== null) setQuery(instead, { replace: true })
  }, [])

  function choose(chosen: JourneyArea, section?: string) {
    writeJourneyArea(chosen)
    if (chosen === 'lumeth') setQuery({ area: chosen })
    else setQuery(section ? { section } : {})
  }

  return (
    <main ref={page} className={`flex flex-col ${statusBarRoom(pathname)}`}>
      <PullToRefresh className="flex-1">
        <Tabs
          value={area}
          // An arrow key alone must not add to the history.
          activationMode="manual"
          onValueChange={(chosen) => choose(chosen as JourneyArea)}
          className="mx-auto w-full max-w-[40rem] gap-3 px-gutter pb-10 pt-2"
        >
          {drawsTop && <PersonHeader person={person} photos={photos} />}
          {hasSwitch && (
            <TabsList aria-label={t('lumeth:area.label')} className="w-full">
              <TabsTrigger value="profile">{t('lumeth:area.profile')}</TabsTrigger>
              <TabsTrigger value="lumeth">{t('lumeth:area.lumeth')}</TabsTrigger>
            </TabsList>
          )}
          <TabsContent
            value={area}
            tabIndex={undefined}
            {...(!hasSwitch && { role: undefined, 'aria-labelledby': undefined })}
          >
            {area === 'lumeth' ? (
              <LumethArea person={person} onOpenProfileSection={(key) => choose('profile', key)} />
            ) : (
              <LivingProfilePage
                person={person}
                photos={photos}
                onPhotosChanged={reload}
                onPersonChanged={onPersonChanged}
                defaultView={defaultView}
              />
            )}
          </TabsContent>
        </Tabs>
      </PullToRefresh>
    </main>
  )
}

/**
 * Scrolls an inner screen to its top when it opens, and the overview back to where it was. To the layout they
 * are all one page, which it leaves scrolled as it is.
 */
function useInnerScreens(screen: string | null) {
  const page = useRef<HTMLElement>(null)
  const overviewTop = useRef(0)
  const shown = useRef(screen)
  useLayoutEffect(() => {
    const outlet = page.current?.parentElement
    if (!outlet) return undefined
    if (shown.current !== screen) {
      shown.current = screen
      outlet.scrollTop = screen === null ? overviewTop.current : 0
    }
    if (screen !== null) return undefined
    const note = () => {
      overviewTop.current = outlet.scrollTop
    }
    outlet.addEventListener('scroll', note, { passive: true })
    return () => outlet.removeEventListener('scroll', note)
  }, [screen])
  return page
}

function PersonHeader({ person, photos }: { person: Person; photos: PhotosState }) {
  const { t, i18n } = useTranslation('journey')
  const name = displayNameOf(person)
  const age = personAge(person)
  const title = <bdi>{name || t('title')}</bdi>
  const subtitle = (
    <DotJoined
      parts={[
        age && t('profile.personAge', { ...age, n: localizeDigits(age.count, i18n.language) }),
        t(`setup.${person.sex}`),
      ]}
    />
  )
  const isInBar = useScreenHeader({ title, subtitle })
  const photo = photos.photos.find(({ isMain }) => isMain)
  const [hasFailed, onFailed] = useLoadFailure(photo?.photoRef, photos.readAt)
  if (isInBar) return null
  return (
    <header className="flex items-start gap-3 pb-1">
      <Avatar size={54}>
        {photo && !hasFailed && (
          <MainPhoto photo={photo} alt={t('profile.photos.alt', { name })} onFailed={onFailed} />
        )}
        <AvatarFallback aria-hidden="true">{[...name][0]}</AvatarFallback>
      </Avatar>
      <div className="min-w-0">
        {/* As high as the titles of the other tabs. */}
        <ScreenTitle className="truncate leading-[2.5rem]">{title}</ScreenTitle>
        <MutedText className="-mt-1.5">{subtitle}</MutedText>
      </div>
    </header>
  )
}

function MainPhoto({
  photo,
  alt,
  onFailed,
}: {
  photo: PersonPhoto
  alt: string
  onFailed: () => void
}) {
  const url = useJourneyImageUrl(photo.photoRef)
  return (
    url && (
      <AvatarImage
        src={url}
        alt={alt}
        onLoadingStatusChange={(status) => status === 'error' && onFailed()}
      />
    )
  )
}
