/*
 * Puts together the growth path of one child from three things: the place given by the navigation,
 * the child's skills profile, and the screen that belongs to both. The profile is waited for
 * first, and until it is found the page shows a skeleton, or a notice with a retry. After that
 * PathScreens draws the one screen that the place names and turns its callbacks into navigation
 * moves. A step opens as a sheet beside that screen, which stays mounted beneath it.
 */
import type { Person } from '#account/child/records.ts'
import { displayNameOf } from '#journey/person.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { formatDayMonth, formatWeekday } from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import type { SkillsProfile } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { growthKeys } from '../growth/keys.ts'
import type { GrowthTab } from '../growth/query.ts'
import { aged } from '../growth/sentences.ts'
import { GrowthHeader } from '../growth/Widgets.tsx'
import { PlanTab } from '../home-plan/PlanTab.tsx'
import { BranchPathScreen } from '../map/BranchPathScreen.tsx'
import { GrowthMapScreen } from '../map/GrowthMapScreen.tsx'
import { GrowthAskScreen } from '../questions/GrowthAskScreen.tsx'
import { StartingPointQuestions } from '../questions/StartingPointQuestions.tsx'
import { StepSheet } from '../step/StepSheet.tsx'
import { GrowthTodayScreen } from './GrowthTodayScreen.tsx'
import { type GrowthNavigation, growthNavigation } from './navigation.ts'
import { RoadmapScreen } from './RoadmapScreen.tsx'
import { usePathNavigation, useScreenScroll } from './use-path-place.ts'

interface GrowthPathPageProps {
  person: Person
  onBack: () => void
}

/** A family's whole growth path. The address says which of its screens is shown. */
export function GrowthPathPage({ person, onBack }: GrowthPathPageProps) {
  const { t } = useGrowthText()
  // onBack is not called directly on this page: it is handed to the navigation, and the header and
  // the screens use path.back. A back button wired straight to onBack would skip the screens in
  // between.
  const path = usePathNavigation(growthNavigation, onBack)
  const { found, retry } = useProfileWait(person.id)
  // found is either one of the two waiting words or the profile itself, so the type test is enough
  // to tell them apart.
  const profile = typeof found === 'string' ? null : found
  const name = displayNameOf(person)
  // These two screens have a header of their own. PathHeader therefore fills in for them only as
  // long as there is no profile.
  const isOfBranch = path.screen === 'branch' || path.screen === 'ask'
  // Names the screen together with its branch, for example "branch/motor" or just "today". It is
  // part of the key of PathScreens, so going from one branch to another mounts a fresh screen and
  // drops the old one's state. The open step is left out on purpose of that key: opening or
  // closing its sheet must not remount the screen below.
  const shown = isOfBranch ? `${path.screen}/${path.branch}` : path.screen
  const page = useScreenScroll(shown)

  return (
    <div ref={page} className="flex flex-col gap-3">
      {/* A branch's screens bring a header of their own, once they are there. */}
      {!(profile && isOfBranch) && (
        <PathHeader
          screen={path.screen}
          name={name}
          profile={profile}
          isStandIn={isOfBranch && found === 'looking'}
          onBack={path.back}
        />
      )}
      {found === 'looking' && (
        <Card
          role="status"
          aria-busy="true"
          aria-label={t('growth.looking')}
          className="grid gap-3 py-4"
        >
          <div className="qu-skeleton h-4 w-1/3 rounded-tail" />
          <div className="qu-skeleton h-3.5 rounded-tail" />
        </Card>
      )}
      {found === 'notReady' && (
        <>
          <Notice role="status">{t('growth.notReady', { name })}</Notice>
          <AppButton className="self-start" onClick={() => void retry()}>
            {t('growth.retry')}
          </AppButton>
        </>
      )}
      {profile && (
        <PathScreens
          key={`${profile.id}/${shown}`}
          path={path}
          personId={person.id}
          profileId={profile.id}
          name={name}
        />
      )}
      {profile && path.branch && path.node && (
        <StepSheet
          profileId={profile.id}
          branch={path.branch}
          nodeKey={path.node}
          name={name}
          onClose={path.closeStep}
        />
      )}
    </div>
  )
}

/** The skills service learns of a new child a moment after the journey does. */
function useProfileWait(personId: string) {
  // A missing profile is turned into an error, because the loader would otherwise count the empty
  // result as ready, and the page would take null for a profile.
  async function load(): Promise<SkillsProfile> {
    const profile = await skillsApi.waitForProfile(personId)
    if (!profile) throw new Error('skills: the child has no profile yet')
    return profile
  }
  const { state, reload } = useLoader(growthKeys.profile(personId), load, { once: true })
  // Applies as long as the loader is not ready. An error of any kind, a failed request as much as
  // a missing profile, reads as notReady and brings the retry button; the remaining states read as
  // looking.
  const without = state.status === 'error' ? 'notReady' : 'looking'
  return { found: state.status === 'ready' ? state.data : without, retry: reload } as const
}

/**
 * Everything except path describes the child, and is spread as one onto the screens that need it.
 */
interface PathScreensProps {
  path: GrowthNavigation
  personId: string
  profileId: string
  name: string
}

/**
 * At most one of the conditions below holds, as each asks for a different screen. The branch and
 * ask screens also need a branch, and draw nothing without one.
 */
function PathScreens({ path, ...child }: PathScreensProps) {
  const { t } = useGrowthText()
  const { screen, branch, open } = path
  const openMap = () => open('map')
  // Opens the questions of the branch with this key. The today and map screens pass the key
  // themselves, while the branch screen has its own filled in.
  const ask = (key: string) => open('ask', key)
  return (
    <>
      {screen === 'today' && (
        <GrowthTodayScreen
          {...child}
          onOpenStep={path.openStep}
          onOpenMap={openMap}
          onOpenRoadmap={() => open('roadmap')}
          onResumeStart={() => open('start')}
          onAsk={ask}
          onOpenPlan={() => open('plan')}
        />
      )}
      {screen === 'map' && (
        <GrowthMapScreen
          {...child}
          onOpenBranch={(key) => open('branch', key)}
          onAsk={ask}
          onOpenLife={path.openLife}
        />
      )}
      {screen === 'branch' && branch && (
        <BranchPathScreen
          {...child}
          branch={branch}
          onBack={path.back}
          onAsk={() => ask(branch)}
          onOpenStep={(node) => path.openStep(branch, node)}
        />
      )}
      {screen === 'ask' && branch && (
        <GrowthAskScreen
          profileId={child.profileId}
          branch={branch}
          onClose={path.back}
          onOpenBranch={path.seeBranch}
        />
      )}
      {screen === 'start' && (
        <StartingPointQuestions
          {...child}
          onLater={path.back}
          onDone={path.back}
          doneLabel={t('growth.backToToday')}
        />
      )}
      {screen === 'plan' && <PlanTab {...child} onOpenStep={path.openStep} onOpenMap={openMap} />}
      {screen === 'roadmap' && <RoadmapScreen {...child} onOpenStep={path.openStep} />}
    </>
  )
}

interface PathHeaderProps {
  screen: GrowthTab
  name: string
  profile: SkillsProfile | null
  /**
   * True while the profile is still being looked for on a branch's screen. The title is then
   * marked as busy, as the screen's own header will take its place.
   */
  isStandIn: boolean
  onBack: () => void
}

function PathHeader({ screen, name, profile, isStandIn, onBack }: PathHeaderProps) {
  const { t, language, digits } = useGrowthText()
  useToday()
  // The date in the subtitle is taken anew on each render, and the value of the hook above is not
  // used for it.
  const now = Date.now()
  // Null both when there is no profile yet and when the profile has no age. The map's subtitle
  // then falls back to the bare name.
  const ageMonths = profile?.ageMonths ?? null

  // Gives the title and, where there is one, the subtitle. The branch and ask screens end in the
  // default case, with the general title alone.
  function texts(): [title: string, subtitle?: string] {
    switch (screen) {
      case 'today':
        return [
          t('growth.today.title', { name }),
          `${formatWeekday(now, language)} ${formatDayMonth(now, language)}`,
        ]
      case 'map':
        return [
          t('growth.map.title'),
          ageMonths === null
            ? name
            : t('growth.map.subtitle', { name: isolated(name), ...aged(digits, ageMonths) }),
        ]
      case 'roadmap':
        return [t('growth.roadmap.title'), t('growth.roadmap.subtitle')]
      case 'plan':
        return [t('growth.home.title'), name]
      case 'start':
        return [t('growth.title'), name]
      default:
        return [t('growth.title')]
    }
  }

  const [title, subtitle] = texts()
  return (
    <GrowthHeader
      title={<span aria-busy={isStandIn}>{title}</span>}
      subtitle={subtitle}
      onBack={onBack}
      backLabel={t('growth.back')}
    />
  )
}
