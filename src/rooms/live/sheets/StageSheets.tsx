import { useQuery } from '@tanstack/react-query'
import {
  CircleStop,
  Hand,
  MicOff,
  MonitorOff,
  MonitorUp,
  UserMinus,
  Users,
  UserX,
} from 'lucide-react'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { canShareScreen } from '#live/capture/screen.ts'
import { type ActionOption, ActionSheet } from '#ui/overlays/ActionSheet.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import type { RosterEntry } from '../../api/event-records.ts'
import { ROOMS_QUERY_KEYS } from '../../api/keys.ts'
import { roomsApi } from '../../api/rooms-api.ts'
import { nameOf } from '../parts/LiveFace.tsx'
import { staffActionsAt } from '../stage/staff.ts'
import type { StageAction } from '../stage/stage.ts'
import type { StageView } from '../stage-view.ts'
import { Invitation } from './Invitation.tsx'
import { LiveSheet } from './LiveSheet.tsx'
import { EventParticipantsSheet, EventRaisedHandsSheet } from './PeopleSheets.tsx'

type Offer = ActionOption | false | undefined

/** Without chevrons: large letters need their room. */
const offered = (offers: Offer[]) =>
  offers.flatMap((offer) => (offer ? { ...offer, chevron: false } : []))

/** All that opens over the stage, but for its comments. */
export function StageSheets({ view, onLeave }: { view: StageView; onLeave(): void }) {
  const { t, i18n } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  const { t: common } = useTranslation()
  const { roomId, eventId, stage, sheet, open } = view
  const { roster, busy } = stage
  const isStaff = roster?.isStaff === true
  const { data: myRole } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.preview(roomId),
    queryFn: () => roomsApi.preview(roomId),
    enabled: isStaff,
    select: (room) => room.myRole,
  })
  const leads = isStaff && (myRole === 'host' || myRole === 'cohost')

  const close = () => open(null)
  const shown = (name: typeof sheet) => ({ open: sheet === name, onOpenChange: close })
  const staff = staffActionsAt(roomId, eventId)
  const run = (action: StageAction, done?: string) => stage.runStageAction({ ...action, done })

  const own = roster?.myState
  const controls = offered([
    isStaff && {
      key: 'hands',
      icon: <Hand />,
      title: t('controlsRaisedHands'),
      trailing: roster.raisedHandCount > 0 && localizeDigits(roster.raisedHandCount, i18n.language),
      onSelect: () => open('hands'),
    },
    {
      key: 'participants',
      icon: <Users />,
      title: t('controlsParticipants'),
      onSelect: () => open('participants'),
    },
    own?.canShare &&
      !own.sharing &&
      canShareScreen() && {
        key: 'share',
        icon: <MonitorUp />,
        title: t('shareMenuItem'),
        onSelect: () => open('share'),
      },
    own?.sharing && {
      key: 'stop',
      icon: <MonitorOff />,
      title: t('shareStop'),
      disabled: busy,
      onSelect: stage.stopSharing,
    },
    leads && {
      key: 'end',
      icon: <CircleStop />,
      title: t('controlsEndEvent'),
      tone: 'danger',
      onSelect: () => open('end'),
    },
  ])

  function aboutSpeaker(entry: RosterEntry): ActionOption[] {
    const { userId, muted } = entry
    return offered([
      {
        key: 'mute',
        icon: <MicOff />,
        title: t('actMuteSpeaker'),
        disabled: muted,
        onSelect: () => run(staff.mute(userId), t('toastSpeakerMuted')),
      },
      {
        key: 'audience',
        icon: <UserMinus />,
        title: t('actToAudience'),
        onSelect: () => run(staff.toAudience(userId), t('toastMovedToAudience')),
      },
      leads && {
        key: 'grant',
        icon: <MonitorUp />,
        title: t('actShareGrant'),
        onSelect: () => run(staff.allowSharing(userId), t('toastShareGranted')),
      },
      leads && {
        key: 'revoke',
        icon: <MonitorOff />,
        title: t('actShareRevoke'),
        onSelect: () => run(staff.revokeSharing(entry), t('toastShareRevoked')),
      },
      {
        key: 'remove',
        icon: <UserX />,
        title: t('actRemove'),
        tone: 'danger',
        onSelect: () => run(staff.remove(userId), t('toastRemoved')),
      },
    ]).map((option) => ({ ...option, disabled: busy || option.disabled }))
  }

  // As the newest roster has them, for as long as they are on the stage.
  const speakerId = typeof sheet === 'object' ? sheet?.speakerId : undefined
  const speaker = roster?.stage.find(({ userId }) => userId === speakerId)
  const hasSpeakerLeft = speakerId !== undefined && !speaker
  useEffect(() => {
    if (hasSpeakerLeft) open(null)
  }, [hasSpeakerLeft, open])

  return (
    <>
      <EventParticipantsSheet {...shown('participants')} roster={roster} selfId={view.selfId} />
      <EventRaisedHandsSheet
        {...shown('hands')}
        hands={roster?.raisedHands ?? []}
        busy={busy}
        onInvite={(uid) => run(staff.invite(uid), t('inviteSentToast'))}
        onDismiss={(uid) => run(staff.dismissHand(uid))}
      />
      <ActionSheet
        {...shown('controls')}
        title={t('controlsTitle')}
        description={t('speakerSheetSub')}
        options={controls}
      />
      <ActionSheet
        open={speaker !== undefined}
        onOpenChange={close}
        title={<bdi>{speaker && nameOf(speaker)}</bdi>}
        description={t('speakerSheetSub')}
        options={speaker ? aboutSpeaker(speaker) : []}
      />
      <ConfirmSheet
        {...shown('share')}
        tone="brand"
        title={t('shareConfirmTitle')}
        description={t('shareConfirmBody')}
        confirmLabel={t('shareStartCta')}
        cancelLabel={common('actions.cancel')}
        confirmDisabled={busy}
        onConfirm={() => {
          close()
          stage.startSharing()
        }}
      />
      <LiveSheet
        {...shown('shareBusy')}
        title={t('shareBusyTitle')}
        description={t('shareBusyBody')}
        showsDescription
      />
      <ConfirmSheet
        {...shown('end')}
        title={t('endConfirmTitle')}
        description={t('endConfirmBody')}
        confirmLabel={t('endConfirmCta')}
        cancelLabel={t('leaveStay')}
        confirmDisabled={busy}
        onConfirm={() => {
          close()
          run(staff.end())
        }}
      />
      <ConfirmSheet
        {...shown('leave')}
        title={t('leaveTitle')}
        description={t('leaveBody')}
        confirmLabel={t('leaveConfirm')}
        cancelLabel={t('leaveStay')}
        onConfirm={onLeave}
      />
      <Invitation stage={stage} />
    </>
  )
}
