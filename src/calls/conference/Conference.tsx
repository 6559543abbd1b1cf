import { CircleAlert, LogOut, MessageCircle, Settings, Users } from 'lucide-react'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { ConnectionBanner } from '#chat/screens.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { CoveredStageSign } from '#live/session/CoveredStageSign.tsx'
import { useReconnectWatchdog } from '#live/session/reconnect-watchdog.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { keepNoticesOver } from '#ui/screen/keep-notices-over.ts'
import { toast } from '#ui/toast.ts'
import { useUrlModal } from '#ui/url-modal.ts'
import { useLatest } from '#ui/use-latest.ts'
import { canReachRoom } from './people/admin-actions.ts'
import { ParticipantsPanel } from './people/ParticipantsPanel.tsx'
import { deriveRaisedHands } from './people/roles.ts'
import { ConferenceControlBar } from './stage/ConferenceControlBar.tsx'
import { GoLiveDialog } from './stage/Devices.tsx'
import { type RoomCall, Stage, StageNotice, type StageProps } from './stage/Stage.tsx'
import { useConferenceTexts } from './texts.ts'
import './conference.css'

const store = useConferenceStore.getState()

/** Being in the room is not enough: sound needs the transports. */
export const isReady = ({ connectionState, isMediaInitialized }: RoomCall) =>
  isMediaInitialized && (connectionState === 'media_ready' || connectionState === 'connected')

/** Leaves a room that has ended. Whoever was put out has been told why by the session. */
export function useRoomEnd(call: RoomCall, text: string, leave: () => void): void {
  const { roomTerminated, selfBlocked } = call
  const latest = useLatest({ text, leave })
  useEffect(() => {
    if (roomTerminated) toast(latest.current.text)
    if (roomTerminated || selfBlocked) latest.current.leave()
  }, [roomTerminated, selfBlocked, latest])
}

interface ConferenceProps extends StageProps {
  conversationId: string
  header: ReactNode
  chat: ReactNode
  /** In place of the tiles. */
  notice: ReactNode
  allowRaisedHands: boolean
  coverUrl?: string | null
}

/** What a room and a group have alike: the stage with its controls, and chat and people beside it. */
export function Conference(props: ConferenceProps) {
  const { call, header, notice, coverUrl } = props
  const showChat = useConferenceStore((state) => state.showChat)
  const { reconnecting } = useReconnectWatchdog({ active: call.connectionState !== 'idle' })
  return (
    <div className="flex size-full min-h-0 flex-col bg-page pb-safe-bottom">
      <header className="flex flex-none flex-wrap items-center gap-x-2 gap-y-1 px-2 py-2 small:px-4">
        {header}
      </header>
      {reconnecting && <ConnectionBanner source="room" />}
      <div className="flex min-h-0 flex-1 flex-col gap-2 px-2 pb-2 medium:flex-row medium:gap-3 medium:px-3 medium:pb-3 wide:flex-col min-[1260px]:flex-row sideways:!flex-row">
        <div
          ref={keepNoticesOver}
          className="relative flex min-h-0 min-w-0 flex-1 flex-col overflow-hidden rounded-sheet bg-call-voice text-on-dark"
        >
          {coverUrl && (
            <img src={coverUrl} alt="" className="absolute size-full object-cover opacity-60" />
          )}
          <div className="relative min-h-0 flex-1 p-2 medium:p-3">
            {notice || <Stage {...props} />}
          </div>
          <Controls {...props} showChat={showChat} />
        </div>
        {showChat && <SidePanel {...props} />}
      </div>
    </div>
  )
}

function Controls(props: ConferenceProps & { showChat: boolean }) {
  const { call, conversationId, allowRaisedHands, showChat } = props
  const { canSpeak } = props.role
  const { t } = useConferenceTexts()
  const dialog = useUrlModal('go-live')
  const raisedHandCount = useConferenceStore((state) => state.raisedHandUserIds.length)
  const [isStarting, setStarting] = useState(false)
  const saying = (otherwise: 'failedStartMedia' | 'failedStartShare') => (failure: unknown) =>
    toast.error((Object(failure) as Error).message || t(`conference.toasts.${otherwise}`))

  // Or the microphone would stay open behind a button that is gone.
  const { stopMedia } = call
  useEffect(() => {
    if (!canSpeak) stopMedia()
  }, [canSpeak, stopMedia])

  async function goLive(audioDeviceId?: string, videoDeviceId?: string): Promise<void> {
    // The page's address can open the dialog for anybody.
    if (!canSpeak) return toast.error(t('conference.toasts.onlyHostsGoLive'))
    if (isStarting || call.localStream) return
    setStarting(true)
    // To ask for a kind that has no device would fail them both.
    const kinds = { audio: Boolean(audioDeviceId) || !videoDeviceId, video: Boolean(videoDeviceId) }
    // The camera may have been switched off before an error closed everything.
    if (kinds.video && call.isVideoOff) call.toggleCam()
    await call
      .startVoiceAtLeast({ ...kinds, audioDeviceId, videoDeviceId })
      .catch(saying('failedStartMedia'))
    setStarting(false)
  }

  function toggleHand(): void {
    if (!canReachRoom(conversationId)) return
    const text = call.toggleHand() ? 'handRaised' : 'handLowered'
    toast.success(t(`conference.toasts.${text}`), { id: 'own-hand' })
  }

  return (
    <>
      <ConferenceControlBar
        {...call}
        {...{ canSpeak, allowRaisedHands, showChat, raisedHandCount }}
        isRoomReady={isReady(call) && !isStarting}
        onStartMedia={dialog.open}
        onToggleMute={() =>
          call.isMuted ? call.startMicrophone().catch(saying('failedStartMedia')) : call.toggleMic()
        }
        onToggleVideo={() =>
          call.isVideoOff ? call.startCamera().catch(saying('failedStartMedia')) : call.toggleCam()
        }
        onToggleHand={toggleHand}
        onToggleChat={store.toggleChat}
        onOpenParticipants={() => {
          store.setShowChat(true)
          store.setActiveTab('participants')
        }}
        onStartScreenShare={() => call.startScreenShare().catch(saying('failedStartShare'))}
        onStopScreenShare={call.stopScreenShare}
        onDeviceChange={(kind, id) => call.switchDevice(kind, id).catch(saying('failedStartMedia'))}
      />
      <CoveredStageSign news={[call.localStream !== null && t('conference.stillLive')]} />
      <GoLiveDialog open={dialog.isOpen} onOpenChange={dialog.close} onGoLive={goLive} />
    </>
  )
}

/** A tab out of sight stays laid out: its lists would lose their place if measured as nothing. */
const TAB = 'absolute inset-0 data-[state=inactive]:invisible'

/** At "wide" the side panel goes below the stage again, as the list of chats takes its share there. */
const BELOW_OR_BESIDE =
  'h-[45vh] medium:h-auto medium:w-[min(19.5rem,50%)] wide:h-[40vh] wide:w-auto min-[1260px]:h-auto min-[1260px]:w-[min(19.5rem,50%)] sideways:!h-auto sideways:!w-[min(19.5rem,50%)]'

function SidePanel({ people, role, moderation, chat, allowRaisedHands }: ConferenceProps) {
  const { t, digits } = useConferenceTexts()
  const activeTab = useConferenceStore((state) => state.activeTab)
  const raisedIds = useConferenceStore((state) => state.raisedHandUserIds)
  const raisedHands = useMemo(
    () => (allowRaisedHands ? deriveRaisedHands(raisedIds, people) : []),
    [allowRaisedHands, raisedIds, people],
  )
  return (
    <Tabs
      value={activeTab}
      onValueChange={(tab) => store.setActiveTab(tab === 'chat' ? 'chat' : 'participants')}
      className={`flex-none overflow-hidden rounded-sheet border border-hairline bg-card ${BELOW_OR_BESIDE}`}
    >
      <TabsList className="mx-3 mt-2.5 w-auto flex-none">
        <TabsTrigger value="chat">
          <MessageCircle aria-hidden="true" size={18} />
          <span className="sr-only small:not-sr-only">{t('conference.tabs.chat')}</span>
        </TabsTrigger>
        <TabsTrigger value="participants">
          <Users aria-hidden="true" size={18} />
          <span className="sr-only small:not-sr-only">{t('conference.tabs.people')}</span> (
          {digits(people.length)})
        </TabsTrigger>
      </TabsList>
      <div className="relative min-h-0 flex-1">
        <TabsContent value="chat" forceMount tabIndex={-1} className={TAB}>
          {chat}
        </TabsContent>
        <TabsContent value="participants" forceMount tabIndex={-1} className={TAB}>
          <ParticipantsPanel
            participants={people}
            canManage={role.canManage}
            isHost={role.isHost}
            {...{ raisedHands, moderation }}
          />
        </TabsContent>
      </div>
    </Tabs>
  )
}

interface JoinFailureProps {
  call: RoomCall
  title: string
  leaveLabel: string
  onLeave(): void
}

export function JoinFailure({ call, title, leaveLabel, onLeave }: JoinFailureProps) {
  const { t, common } = useConferenceTexts()
  const { error, isDisplaced } = call
  const text = isDisplaced ? t('conference.stage.displacedHint') : error
  function retry(): void {
    call.resetToIdle()
    void call.joinRoom()
  }
  return (
    <StageNotice
      role="alert"
      icon={<CircleAlert />}
      title={(isDisplaced && error) || title}
      body={text}
    >
      <AppButton variant="primary" onClick={retry}>
        {common('actions.retry')}
      </AppButton>
      <AppButton onClick={onLeave}>{leaveLabel}</AppButton>
    </StageNotice>
  )
}

/** The buttons at the end of a conference's header. */
export function HeaderActions(props: { onSettings?(): void; leaveLabel: string; onLeave(): void }) {
  const { t } = useConferenceTexts()
  return (
    <>
      {props.onSettings && (
        <IconButton aria-label={t('window.settings')} onClick={props.onSettings}>
          <Settings aria-hidden="true" size={22} />
        </IconButton>
      )}
      <AppButton
        variant="danger-outline"
        aria-label={props.leaveLabel}
        onClick={props.onLeave}
        className="w-tap px-0 small:w-auto small:px-4"
      >
        <LogOut aria-hidden="true" size={20} className="rtl:-scale-x-100" />
        <span className="hidden small:inline">{t('conference.leave')}</span>
      </AppButton>
    </>
  )
}
