/*
 * Shows one client's map, branch, question, daily life or tasks, as the address says. `ClientView`
 * reads the client and decides between the page itself and the loading, failed and lost states;
 * `SubPage` then picks the page for the tab. All of them move through the one navigation object,
 * `way`, which is handed down. Pages below the growth context get the practitioner's persona from
 * it, so they are rendered only once both overview and persona are there.
 */
import { type ComponentProps, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useParams } from 'react-router'
import { PRACTITIONER_CHAT, PRACTITIONER_HOME } from '#core/navigation/tabs.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { joinPathId } from '#lib/path-segment.ts'
import { fieldsOf, oneOf } from '#lib/readers.ts'
import type { SkillsOverview } from '#skills/api/records.ts'
import { useGrowthText } from '#skills/growth/growth-text.ts'
import { GrowthPersonaContext } from '#skills/growth/persona.ts'
import { usePathNavigation, useScreenScroll } from '#skills/path/use-path-place.ts'
import {
  BranchPathScreen,
  GrowthAskScreen,
  GrowthMapScreen,
  GrowthSkeleton,
  StepSheet,
} from '#skills/screens.ts'
import { BrandTile } from '#ui/brand/BrandTile.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { clientAgeLabel } from '../clients/age.ts'
import { ClientGivenTasks } from '../tasks/GivenTaskList.tsx'
import { ClientMoreMenu, useOwnPages } from './ClientMoreMenu.tsx'
import { LifeSection } from './LifeSection.tsx'
import { type ClientNavigation, clientNavigation } from './navigation.ts'
import { UnsentTexts } from './UnsentTexts.tsx'
import { useClient } from './use-client.ts'
import '#skills/practitioner-texts.ts'

/** One child, seen by a practitioner. The address says which of its pages is shown. */
export function ClientViewPage() {
  const { profileId = '' } = useParams()
  // The key makes the view anew for another client, so that neither `isLeaving` nor other state is
  // carried over from the previous one.
  return <ClientView key={profileId} profileId={profileId} />
}

function ClientView({ profileId }: { profileId: string }) {
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner.client' })
  const { t: skills } = useTranslation('skills')
  const navigate = useNavigate()
  // Whoever opened this page may have left `fromList` in the history's state; an address opened
  // directly has none.
  const { fromList } = fieldsOf(useLocation().state)
  // A ref, since a second tap can come before a new render and must already see the change. It is
  // never set back, as the view is on its way out.
  const isLeaving = useRef(false)
  /** Retraces the way here, or a step back from the list would lead into the child's page again. */
  function toList(): void {
    // The history moves a moment later, and a second tap must not move it on.
    if (isLeaving.current) return
    isLeaving.current = true
    // From the list, one step back returns to it. Otherwise this entry is replaced by the
    // practitioner's home, so that going back from there doesn't open the client again.
    void (fromList ? navigate(-1) : navigate(PRACTITIONER_HOME, { replace: true }))
  }
  const way = usePathNavigation(clientNavigation, toList)
  const { tab, branch, node } = way
  // Names the page without the step: tab 'branch' with branch 'x' gives 'branch/x', while tab
  // 'map' gives 'map'.
  const place = tab === 'branch' || tab === 'ask' ? `${tab}/${branch}` : tab
  // The second argument includes the step, so it changes when a step opens or closes as well as
  // when the page does.
  const client = useClient(profileId, `${place}/${node}`)
  const { overview, isLost, persona } = client
  // A lost client counts as a page of its own. The step is left out, so opening a step's sheet
  // doesn't count as a change of page for the scrolling.
  const shown = isLost ? 'lost' : place
  const page = useScreenScroll(shown)

  function content() {
    // What has been read stays on screen when a later read fails, because the error is looked at
    // only when overview or persona is missing. Loss is asked before failure, as retrying wouldn't
    // help there.
    if (!overview || !persona) {
      const isLoading = !isLost && client.status !== 'error'
      return (
        <>
          <ClientViewHeader
            title={<span aria-busy={isLoading}>{t('title')}</span>}
            onBack={toList}
          />
          {isLost ? (
            <>
              <Notice role="status">{t('lost')}</Notice>
              <AppButton className="self-start" onClick={toList}>
                {t('toList')}
              </AppButton>
            </>
          ) : client.status === 'error' ? (
            <ReadFailed message={skills('growth.error')} onRetry={client.reload} />
          ) : (
            <GrowthSkeleton count={4} />
          )}
        </>
      )
    }
    // The step's sheet stands outside the keyed `SubPage`, so a change in the persona's branches
    // remakes the page but not the sheet above it.
    return (
      <GrowthPersonaContext value={persona}>
        <SubPage
          // Nothing that was read of a part outlasts the right to it.
          key={`${place}/${persona.branches}`}
          way={way}
          profileId={profileId}
          overview={overview}
        />
        {branch && node && (
          <StepSheet
            profileId={profileId}
            branch={branch}
            nodeKey={node}
            name={overview.displayName}
            onClose={way.closeStep}
          />
        )}
      </GrowthPersonaContext>
    )
  }

  // The map alone gets the wide layout; the lost state is narrow even when the address names the
  // map. The unsent texts stand outside `content()`, so they can be shown in the lost state too.
  return (
    <main className="flex flex-col">
      <PullToRefresh
        className={`mx-auto w-full flex-1 px-gutter pb-10 pt-2 ${shown === 'map' ? 'max-w-[75rem] wide:px-8' : 'max-w-[40rem]'}`}
      >
        <div ref={page} className="flex flex-col gap-3">
          <UnsentTexts
            profileId={profileId}
            persona={persona}
            isLost={isLost}
            isSheetOpen={node !== null}
          />
          {content()}
        </div>
      </PullToRefresh>
    </main>
  )
}

function ClientViewHeader(header: ComponentProps<typeof ScreenHeader>) {
  const { t } = useTranslation('skills')
  return <ScreenHeader {...header} backLabel={t('growth.back')} />
}

interface SubPageProps {
  way: ClientNavigation
  profileId: string
  overview: SkillsOverview
}

/**
 * Branch and question bring their own headers, and the map has its own page; only what is left
 * shares the header below.
 */
function SubPage(props: SubPageProps) {
  const { way, profileId, overview } = props
  const { tab, branch, openClientTab, clientBack } = way
  const { displayName: name, subjectRef } = overview
  const { t } = useTranslation('skills', { keyPrefix: 'practitioner' })

  if (tab === 'branch' && branch) {
    return (
      <BranchPathScreen
        profileId={profileId}
        branch={branch}
        name={name}
        onBack={clientBack}
        onAsk={() => openClientTab('ask', branch)}
        onOpenStep={(node) => openClientTab('branch', branch, node)}
      />
    )
  }
  if (tab === 'ask' && branch) {
    return (
      <GrowthAskScreen
        profileId={profileId}
        branch={branch}
        onClose={clientBack}
        onOpenBranch={way.seeBranch}
      />
    )
  }
  if (tab === 'map') return <MapPage {...props} />
  // Only 'life' is asked for here, so any other tab that comes this far shows the tasks.
  return (
    <>
      <ClientViewHeader
        title={t(tab === 'life' ? 'life.title' : 'given.title')}
        subtitle={<bdi>{name}</bdi>}
        onBack={clientBack}
      />
      {tab === 'life' ? (
        <LifeSection profileId={profileId} name={name} />
      ) : (
        <ClientGivenTasks childRef={subjectRef} />
      )}
    </>
  )
}

/** The rows stand side by side where there is room, with upright lines between them. */
const ROWS_OR_COLUMNS =
  'wide:grid wide:grid-cols-3 wide:[&>*]:!rounded-none wide:[&>*]:py-3 wide:[&>*+*]:before:!inset-y-3 wide:[&>*+*]:before:!start-0 wide:[&>*+*]:before:!h-auto wide:[&>*+*]:before:w-px'

function MapPage({ way: { openClientTab, clientBack }, profileId, overview }: SubPageProps) {
  const { displayName: name, subjectRef: childRef, ageMonths, access } = overview
  const { t, digits } = useGrowthText()
  const navigate = useNavigate()
  // One pair of handlers serves the rows, the menu and the map, so that they lead to the same
  // pages.
  const pages = {
    onOpenLife: () => openClientTab('life'),
    onOpenTasks: () => openClientTab('tasks'),
  }
  const ownPages = useOwnPages(pages)
  // A level other than 'confirm' or 'log' is worded as 'read', so an unknown one claims no more
  // than reading and still has a text.
  const level = t(`practitioner.level.${oneOf(['confirm', 'log'], access.level) ?? 'read'}`)

  // An empty age label is filtered out before joining, or the subtitle would begin with a
  // separator. Ending the work replaces this entry in the history, so that going back doesn't lead
  // to a client who is no longer accessible. The assistant's row puts the profile id in the
  // address, which is one of the keys that `resolveAssistantThreadKey` understands.
  return (
    <>
      <ClientViewHeader
        title={<bdi>{name}</bdi>}
        subtitle={[clientAgeLabel(t, digits, ageMonths), level]
          .filter(Boolean)
          .join(t('growth.listSep'))}
        onBack={clientBack}
        trailing={
          <ClientMoreMenu
            {...pages}
            profileId={profileId}
            name={name}
            childRef={childRef}
            onEnded={() => void navigate(PRACTITIONER_HOME, { replace: true })}
          />
        }
      />
      <ListGroup variant="list" className={ROWS_OR_COLUMNS}>
        {ownPages.map(({ key, onSelect, ...row }) => (
          <ListRow key={key} {...row} wrap onClick={onSelect} />
        ))}
        <ListRow
          wrap
          leading={<BrandTile className="text-[40px]" />}
          title={t('practitioner.assistant.askAbout', { name: isolated(name) })}
          caption={t('practitioner.assistant.askAboutHint')}
          onClick={() => void navigate(joinPathId(PRACTITIONER_CHAT, profileId))}
        />
      </ListGroup>
      <GrowthMapScreen
        profileId={profileId}
        name={name}
        onOpenBranch={(branch) => openClientTab('branch', branch)}
        onAsk={(branch) => openClientTab('ask', branch)}
        onOpenLife={pages.onOpenLife}
      />
    </>
  )
}
