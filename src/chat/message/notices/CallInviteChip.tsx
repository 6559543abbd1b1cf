/*
 * Shows a call as a chip with an icon, its kind and where it stands. `callStatus` weighs the
 * invite against the active call of the conversation and gives the text key, the icon, the alert
 * look and whether the call is live. Only a live call gets `JoinButton`, which leads to the page
 * of the call.
 */
import { Phone, PhoneMissed, PhoneOff, Video } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { useActiveCall } from '#calls/active-call.ts'
import { useStartCall } from '#core/live/call-slot.ts'
import type { CallChip } from '#lib/messages/call-chip.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { callStatus } from './call-status.ts'

interface CallInviteChipProps {
  invite: CallChip
  conversationId: string
  isOwn: boolean
  senderName: string
}

/** A call, where it was placed in the conversation. */
export function CallInviteChip({ invite, conversationId, isOwn, senderName }: CallInviteChipProps) {
  const { t } = useTranslation('calls')
  // The second argument is true only while the invite has no outcome: a call that has one is not
  // looked up as active.
  const active = useActiveCall(conversationId, !invite.outcome)
  const { text, icon, isLive, isAlert } = callStatus(invite, active, isOwn)
  const isVideo = invite.callType === 'video'
  const CallIcon = isVideo ? Video : Phone
  // `call` takes the camera or the phone by the type of the call, while a missed or declined one
  // looks the same for both. An icon name added in `callStatus` needs an entry here.
  const Icon = { call: CallIcon, missed: PhoneMissed, declined: PhoneOff }[icon]
  // `||` also passes over empty names: the caller in the invite comes first, then the sender, then
  // a general word.
  const name = invite.callerName || senderName || t('timeline.caller')
  return (
    <div className="flex justify-center">
      <div
        className={`flex max-w-[92%] items-center gap-3 rounded-[1.75rem] border py-2 pe-5 ps-2 ${
          isAlert
            ? 'border-error-border bg-error-tint text-error-text'
            : 'border-hairline bg-card text-text-muted'
        }`}
      >
        <span
          className={`grid size-10 flex-none place-items-center rounded-pill ${
            isAlert ? 'bg-card text-error-text' : 'bg-sage-tint text-sage-text'
          }`}
        >
          <Icon aria-hidden="true" size={20} />
        </span>
        <div className="min-w-0">
          <p className={`text-small font-semibold leading-tight ${isAlert ? '' : 'text-text'}`}>
            {t(isVideo ? 'timeline.videoCall' : 'timeline.voiceCall')}
          </p>
          <p className="text-caption leading-tight [overflow-wrap:anywhere]">
            {t(`timeline.${text}`, { name })}
          </p>
        </div>
        {isLive && <JoinButton conversationId={conversationId} Icon={CallIcon} />}
      </div>
    </div>
  )
}

/**
 * Mounted only for live calls, so the other chips in a conversation do not run its hooks.
 */
function JoinButton({ conversationId, Icon }: { conversationId: string; Icon: typeof Phone }) {
  const { t } = useTranslation('calls')
  const navigate = useNavigate()
  // When `useStartCall` gives null the button is left out, though the chip still tells of the live
  // call.
  const canCall = useStartCall() !== null
  if (!canCall) return null
  return (
    <AppButton
      variant="primary"
      size="sm"
      className="-me-2.5 rounded-pill"
      onClick={() => void navigate(`/call/${conversationId}`)}
    >
      <Icon aria-hidden="true" size={16} />
      {t('timeline.join')}
    </AppButton>
  )
}
