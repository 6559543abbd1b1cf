import { useEffect, useMemo } from 'react'
import { GroupDetailsSheet } from '#chat/lazy-screens.ts'
import { ChatPane } from '#chat/screens.ts'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useUrlModal } from '#ui/url-modal.ts'
import { Conference, HeaderActions, isReady, JoinFailure, useRoomEnd } from '../Conference.tsx'
import { StageNotice } from '../stage/Stage.tsx'
import { LayoutSwitch } from '../stage/StageLayout.tsx'
import { useConferenceTexts } from '../texts.ts'
import {
  useGroupConference,
  useGroupConferenceActions,
  useGroupSelfRole,
} from './group-conference.ts'

interface GroupMediaPanelProps {
  conversationId: string
  conversation: Conversation
  onClose(): void
}

/** The conference of a group or a channel, in place of its chat. */
export function GroupMediaPanel({ conversationId, conversation, onClose }: GroupMediaPanelProps) {
  const { t, counted } = useConferenceTexts()
  const details = useUrlModal('group-settings')
  const goLive = useUrlModal('go-live')
  function close(): void {
    // Left in the address, the dialog would greet the next conference.
    goLive.close()
    onClose()
  }
  const call = useGroupConference({ conversationId, conversation, onEnd: close })
  const { leaveRoom, participants, connectionState } = call
  const role = useGroupSelfRole()
  const moderation = useGroupConferenceActions({ conversationId, isGroupAdmin: role.canManage })
  const videoLayout = useConferenceStore((state) => state.videoLayout)

  useEffect(() => {
    const { registerConferenceCleanup } = useChatUiStore.getState()
    registerConferenceCleanup(conversationId, leaveRoom)
    return () => registerConferenceCleanup(conversationId, null)
  }, [conversationId, leaveRoom])

  useRoomEnd(call, t('mediaPanel.ended'), close)

  const chat = useMemo(
    () => (
      <ChatPane
        {...{ conversationId, conversation }}
        chatType="group"
        participants={conversation.participants.map(({ userId }) => userId)}
        embedded
        autoFocusInput
      />
    ),
    [conversationId, conversation],
  )

  const name = isolated(conversation.title || t('window.fallbackGroup'))
  const header = (
    <>
      <span aria-hidden="true" className="ms-2 size-2.5 flex-none rounded-pill bg-error" />
      <div className="min-w-0 flex-1">
        <h1 className="truncate font-bold leading-tight text-heading">
          {t('mediaPanel.title', { name })}
        </h1>
        <p className="text-caption text-text-muted">
          ({t('mediaPanel.inCall', counted(participants.length))})
        </p>
      </div>
      <LayoutSwitch
        videoLayout={videoLayout}
        onLayoutChange={useConferenceStore.getState().setVideoLayout}
      />
      <HeaderActions onSettings={details.open} leaveLabel={t('conference.leave')} onLeave={close} />
    </>
  )
  const notice =
    connectionState === 'error' ? (
      <JoinFailure
        call={call}
        title={t('mediaPanel.failedConnect')}
        leaveLabel={t('mediaPanel.close')}
        onLeave={close}
      />
    ) : (
      !isReady(call) &&
      connectionState !== 'reconnecting' && (
        <StageNotice role="status" icon={<Spinner />} title={t('mediaPanel.connecting')} />
      )
    )

  return (
    <>
      <Conference
        {...{ conversationId, call, role, moderation, header, notice, chat }}
        people={participants}
        hint={t('mediaPanel.goLiveHint')}
        allowRaisedHands={false}
      />
      <GroupDetailsSheet
        open={details.isOpen}
        onOpenChange={(open) => !open && details.close()}
        conversation={conversation}
        onOpenSharedMedia={details.close}
        onExited={close}
      />
    </>
  )
}
