import { create } from 'zustand'
import { onSignOut } from '#core/session/on-sign-out.ts'
import {
  type ConferenceParticipant,
  type ConferenceState,
  conferenceDefaults,
} from './conference.ts'

export type RoomSwitches = Partial<
  Pick<ConferenceState, 'allowRaisedHands' | 'allowComments' | 'membersOnly'>
>

const is = (id: string) => (person: ConferenceParticipant) =>
  person.id === id || person.userId === id

/** Changes when a stream gains or loses a track, although it stays the same object. */
function signatureOf(streams: ConferenceState['remoteStreams']): string {
  return [...streams]
    .filter(([key]) => !/-(?:audio|video)$/.test(key))
    .map(([key, stream]) =>
      [key, stream.getVideoTracks().length, stream.getAudioTracks().length, stream.id].join(':'),
    )
    .sort()
    .join('|')
}

type Change = Partial<ConferenceState> | ((state: ConferenceState) => Partial<ConferenceState>)

function actionsOf(set: (change: Change) => void, get: () => ConferenceState) {
  const setter =
    <Field extends keyof ConferenceState>(field: Field) =>
    (value: ConferenceState[Field]) =>
      set({ [field]: value })

  function updateParticipant(id: string, patch: Partial<ConferenceParticipant>): void {
    const { participants } = get()
    if (!participants.some(is(id))) return
    set({ participants: participants.map((it) => (is(id)(it) ? { ...it, ...patch } : it)) })
  }

  return {
    setHostUserIds: setter('hostUserIds'),
    setCoHostUserIds: setter('coHostUserIds'),
    setRaisedHandUserIds: setter('raisedHandUserIds'),
    addRaisedHand(userId: string): void {
      const raised = get().raisedHandUserIds
      if (!raised.includes(userId)) set({ raisedHandUserIds: [...raised, userId] })
    },
    removeRaisedHand(userId: string): void {
      const raised = get().raisedHandUserIds
      if (raised.includes(userId)) set({ raisedHandUserIds: raised.filter((id) => id !== userId) })
    },
    setRoomSettings: (settings: RoomSwitches) =>
      set((state) => ({
        allowRaisedHands: settings.allowRaisedHands ?? state.allowRaisedHands,
        allowComments: settings.allowComments ?? state.allowComments,
        membersOnly: settings.membersOnly ?? state.membersOnly,
      })),
    setParticipants: setter('participants'),
    /** Brings back nobody who has left, unlike `addOrUpdateParticipant`: news of them may come late. */
    updateParticipant,
    addOrUpdateParticipant(id: string, patch: Partial<ConferenceParticipant>): void {
      const { participants } = get()
      const newcomer = { id, userId: id, name: id, role: 'listener', isMuted: false } as const
      if (participants.some(is(id))) updateParticipant(id, patch)
      else set({ participants: [...participants, { ...newcomer, ...patch }] })
    },
    /** Changes many people in one step; whom `patchOf` answers nothing for stays the same object. */
    updateParticipants(
      patchOf: (person: ConferenceParticipant) => Partial<ConferenceParticipant> | undefined,
    ): void {
      const before = get().participants
      const participants = before.map((person) => {
        const patch = patchOf(person)
        return patch ? { ...person, ...patch } : person
      })
      if (participants.some((person, index) => person !== before[index])) set({ participants })
    },
    removeParticipant: (id: string) =>
      set({ participants: get().participants.filter((person) => !is(id)(person)) }),
    setHandRaised: setter('handRaised'),
    updateRemoteStreamsKey: () => set({ remoteStreamsKey: signatureOf(get().remoteStreams) }),
    setHasJoinedRoom: setter('hasJoinedRoom'),
    setVideoLayout: setter('videoLayout'),
    setFullscreenParticipantId: setter('fullscreenParticipantId'),
    toggleChat: () => set({ showChat: !get().showChat }),
    setShowChat: setter('showChat'),
    setActiveTab: setter('activeTab'),
    incrementEpoch(): number {
      set({ _epoch: get()._epoch + 1 })
      return get()._epoch
    },
    reset: () => set({ ...conferenceDefaults(), _epoch: get()._epoch }),

    // The session writes these fields by itself, several in one step. One by one they are for whoever
    // shows a conference without a session.
    setConnectionState: setter('connectionState'),
    setJoinedConversationId: setter('joinedConversationId'),
    setError: (error: string | null) => set({ error, ...(error && { connectionState: 'error' }) }),
    setRemoteScreenStreams: setter('remoteScreenStreams'),
    setRemoteStreams: setter('remoteStreams'),
    setScreenShareUserId: setter('screenShareUserId'),
    setMediaInitialized: setter('isMediaInitialized'),
    getEpoch: () => get()._epoch,
  }
}

/**
 * What the screens show of the one live session. Nothing here sets "muted", "camera off" or one's
 * own streams: only the session may, together with the tracks themselves.
 */
export function createConferenceStore() {
  return create<ConferenceState & ReturnType<typeof actionsOf>>()((set, get) => ({
    ...conferenceDefaults(),
    ...actionsOf(set, get),
  }))
}

export type ConferenceStore = ReturnType<typeof createConferenceStore>

export const useConferenceStore = createConferenceStore()

onSignOut('stores', () => useConferenceStore.getState().reset())
