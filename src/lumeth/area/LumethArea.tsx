/*
 * Shows the peer-care area of one child and decides which of its screens is drawn. useLumethView
 * holds the current view; CurrentView draws it and gives its screens callbacks that lead back into
 * `go` or out to the profile and the chat. While the check is open, Checking reads the child's
 * opt-in record and passes it to `enter`, which either opens the way in or uncovers the view that
 * the address names. Care windows are shown without waiting for that answer.
 */
import { type MouseEvent, useEffect, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { Person } from '#account/child/records.ts'
import { isAssistantShell } from '#core/config/feature-flags.ts'
import { rememberContact } from '#core/people/contact-names.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { directConversationId } from '#lib/messages/conversation-ids.ts'
import { lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { ReadFailed } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { toast } from '#ui/toast.ts'
import { useLatest } from '#ui/use-latest.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LumethOptIn } from '../api/records.ts'
import { ConnectionsList } from '../connections/ConnectionsList.tsx'
import { SharedProfileView } from '../connections/SharedProfileView.tsx'
import { lumethKeys } from '../keys.ts'
import { rememberLumethName } from '../names.ts'
import type { FamilyDoors } from '../nearby/FamilyParts.tsx'
import { AddressStep } from '../opt-in/AddressStep.tsx'
import { LumethIntro } from '../opt-in/LumethIntro.tsx'
import { MissingFactsStep } from '../opt-in/MissingFactsStep.tsx'
import { ListView } from './ListView.tsx'
import { useLumethView } from './use-view.ts'
import { lumethViewKey } from './view.ts'
import './texts.ts'

/**
 * Nothing is imported until this function is called. The three screens below name the same module,
 * so whichever asks first loads it for the others too.
 */
const windowViews = () => import('../window/views.ts')
const CareRequestPage = lazyScreen(() => windowViews().then((m) => m.CareRequestPage))
const MyWindowsList = lazyScreen(() => windowViews().then((m) => m.MyWindowsList))
const CareWindowDetail = lazyScreen(() => windowViews().then((m) => m.CareWindowDetail))
const hostViews = () => import('../host/views.ts')
const HostListingForm = lazyScreen(() => hostViews().then((m) => m.HostListingForm))
const HostPage = lazyScreen(() => hostViews().then((m) => m.HostPage))

interface LumethAreaProps {
  person: Person
  /** An empty key stands for the profile's root. */
  onOpenProfileSection: (key: string) => void
}

/** Peer care for one child: the way in, and all that lies behind it. */
export function LumethArea(props: LumethAreaProps) {
  // The key gives each child an instance of its own. When `person.id` changes, React discards the
  // old tree, so neither the step of opting in nor the last view asked for carries over to the
  // next child. The address is not part of that state and stays.
  return <AreaOfChild key={props.person.id} {...props} />
}

function AreaOfChild(props: LumethAreaProps) {
  const place = useLumethView()
  // The key of CurrentView below. Going from `hostPage:u1` to `hostPage:u2` mounts a fresh screen,
  // while `careRequest:u1` keeps its state whether or not it carries the host's record.
  const key = lumethViewKey(place.view)
  const area = useRef<HTMLDivElement>(null)
  const shown = useRef(place.view.name)

  // A form that has been sent stands, with its button free again, until the next view is drawn.
  function ignoreStrayTap(event: MouseEvent): void {
    // This runs in the capture phase, before the handlers of the screens inside, so a stopped tap
    // never reaches them. preventDefault is needed as well, or a link or a submit button would
    // still do its own work.
    if (!place.isMoving) return
    event.preventDefault()
    event.stopPropagation()
  }

  // Scrolls each step of opting in to its top. The journey does so only for the views in its address.
  useLayoutEffect(() => {
    const before = shown.current
    const now = place.view.name
    // Must be set before the early return, or the next change would be compared with a view that
    // is long gone.
    shown.current = now
    // Going from `intro` to `address` or from `missing` to `list` scrolls, since a step is on one
    // side at least. Going from `list` to `hostPage` does not, and neither does the first view
    // after the check.
    if (before === now || before === 'checking' || ![before, now].some(isStep)) return
    area.current?.closest('main')?.parentElement?.scrollTo(0, 0)
  }, [place.view.name])

  // Checking stands beside the keyed CurrentView, not inside it. Moving from one care window to
  // another remounts the view, and the reading of the opt-in goes on undisturbed.
  return (
    <div ref={area} onClickCapture={ignoreStrayTap}>
      {place.isChecking && (
        <Checking
          personId={props.person.id}
          isShown={place.view.name === 'checking'}
          onChecked={place.enter}
        />
      )}
      <CurrentView key={key} {...props} {...place} />
    </div>
  )
}

const isStep = (name: string) => ['intro', 'address', 'missing'].includes(name)

function CurrentView({
  person,
  onOpenProfileSection,
  view,
  go,
  startOver,
}: LumethAreaProps & ReturnType<typeof useLumethView>) {
  const { t } = useTranslation('lumeth')
  const ownId = useAuthStore(({ userId }) => userId)
  // useOpenChat is a hook, so this object has to be built on each render, above the switch and its
  // returns.
  const doors: FamilyDoors = {
    onOpenChat: useOpenChat(),
    onOpenShared: (personId, parentName) => go({ name: 'shared', personId, parentName }),
  }
  const toList = () => go({ name: 'list' })
  // The steps of opting in cover an address without changing it. The list therefore replaces that
  // entry; with a push, back would lead to the address that the steps had covered.
  const replaceByList = () => go({ name: 'list' }, { replace: true })
  const toAddress = () => go({ name: 'address', change: false })
  const toWindows = () => go({ name: 'windows' })

  switch (view.name) {
    case 'checking':
      // Checking, the sibling in AreaOfChild, draws the skeleton or the error for this view.
      return null
    case 'intro':
      return (
        <LumethIntro
          onContinue={toAddress}
          onNotNow={() => onOpenProfileSection('')}
          onOpenWindows={toWindows}
        />
      )
    case 'address':
      return (
        <AddressStep
          personId={person.id}
          change={view.change}
          onBack={view.change ? replaceByList : undefined}
          onDone={(optIn) => {
            // Taking part with facts still missing leads to the `missing` step; with an empty
            // `missing` it leads on to the list. So does an answer without a record.
            if (optIn?.enabled && optIn.missing.length > 0) return go({ name: 'missing', optIn })
            // The list finds out by itself that the family has withdrawn.
            replaceByList()
          }}
        />
      )
    case 'missing':
      // The key `age` becomes the empty key and so opens the profile's root; other keys are passed
      // on as they are.
      return (
        <MissingFactsStep
          missing={view.optIn.missing}
          onOpenSection={(key) => onOpenProfileSection(key === 'age' ? '' : key)}
          onOpenAddress={toAddress}
          onSeeList={replaceByList}
          onOpenWindows={toWindows}
        />
      )
    case 'list':
      return <ListView personId={person.id} go={go} doors={doors} onTurnedOff={startOver} />
    case 'connections':
      return (
        <div className="grid gap-3">
          <ScreenHeader title={t('connections.title')} onBack={toList} backLabel={t('care.back')} />
          <ConnectionsList {...doors} />
        </div>
      )
    case 'hostForm':
      return (
        <HostListingForm
          onBack={toList}
          onViewMyPage={ownId ? () => go({ name: 'hostPage', uid: ownId }) : undefined}
        />
      )
    case 'hostPage':
      return (
        <HostPage
          uid={view.uid}
          onBack={toList}
          onRequestCare={(host) => go({ name: 'careRequest', uid: host.uid, host })}
          onEditMine={view.uid === ownId ? () => go({ name: 'hostForm' }) : undefined}
        />
      )
    case 'shared':
      return (
        <SharedProfileView personId={view.personId} parentName={view.parentName} onBack={toList} />
      )
    case 'careRequest':
      // `view.host` is the record brought along from the host's page. It is null when the view was
      // read from the address, which holds the uid alone.
      return (
        <CareRequestPage
          uid={view.uid}
          host={view.host}
          person={person}
          onBack={() => go({ name: 'hostPage', uid: view.uid })}
          onSent={(windowId) => {
            toast.success(t('care.sent'))
            go({ name: 'window', windowId })
          }}
        />
      )
    case 'windows':
      return (
        <MyWindowsList onOpen={(windowId) => go({ name: 'window', windowId })} onBack={toList} />
      )
    case 'window':
      return <CareWindowDetail windowId={view.windowId} onBack={toWindows} />
  }
}

interface CheckingProps {
  personId: string
  isShown: boolean
  onChecked: (optIn: LumethOptIn) => void
}

/** Finds out whether the child takes part. */
function Checking({ personId, isShown, onChecked }: CheckingProps) {
  const { t } = useTranslation('lumeth')
  const read = () => lumethApi.lumeth(personId)
  const { state, data: optIn, reload } = useLoader(lumethKeys.optIn(personId), read)
  // `enter` is a new function on each render. As a dependency of the effect it would have the same
  // record reported again whenever the area is drawn during the check.
  const latest = useLatest(onChecked)
  useEffect(() => {
    if (optIn) latest.current(optIn)
  }, [optIn, latest])
  // Behind a care window the reading goes on unseen, and so does its failure. The return stands
  // below the hooks, which must run on each render.
  if (!isShown) return null
  if (state.status === 'error') return <ReadFailed message={t('area.error')} onRetry={reload} />
  return <Skeleton aria-label={t('area.loading')} className="pt-3" />
}

/** Undefined where the assistant is the home: there every chat's address leads back to it. */
function useOpenChat(): FamilyDoors['onOpenChat'] {
  const navigate = useNavigate()
  const ownId = useAuthStore(({ userId }) => userId)
  // The conversation id is built from both user ids, so without an own id there is no chat to
  // open.
  if (!ownId || isAssistantShell()) return undefined
  return (uid, name) => {
    if (name) {
      rememberContact(uid, { displayName: name })
      rememberLumethName(uid, name)
    }
    void navigate(`/chat/${directConversationId(ownId, uid)}`)
  }
}
