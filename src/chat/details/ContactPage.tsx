import { BellOff, MessageCircle, Phone, Search, Video } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { type CallKind, useStartCall } from '#core/live/call-slot.ts'
import { usePresence } from '#realtime/presence/use-presence.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { toast } from '#ui/toast.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { ActionTile } from '../people/ActionTile.tsx'
import { UserHandle } from '../people/UserHandle.tsx'
import { usePersonHandle } from '../people/use-person-handle.ts'
import type { Contact } from './contact.ts'
import { MuteSheet } from './MuteSheet.tsx'
import { muteUntilText } from './mute-text.ts'
import { PresenceLine } from './PresenceLine.tsx'
import { SafetyRows } from './SafetyRows.tsx'
import { SharedMediaSummary } from './SharedMediaSummary.tsx'
import { useBlocking } from './use-blocking.ts'
import { useMuteState } from './use-mute-state.ts'
import { useSharedMedia } from './use-shared-media.ts'

interface ContactPageProps extends Contact {
  close: () => void
  open: (page: 'media' | 'search') => void
}

/** Who the other person is, and everything that can be done about the conversation. */
export function ContactPage(props: ContactPageProps) {
  const { conversation, peerName, close, open } = props
  const { conversationId } = conversation
  const { t, i18n } = useTranslation('details')
  const [isMuteOpen, setMuteOpen] = useState(false)
  const blocking = useBlocking(props)
  const media = useSharedMedia(conversationId)
  const mute = useMuteState(conversationId)
  const muted = muteUntilText(mute?.muted, mute?.muteUntil, t, i18n.language)

  return (
    <div className="min-h-0 flex-1 space-y-4 overflow-y-auto overscroll-contain px-4 pb-[calc(var(--qu-safe-bottom)+1.5rem)]">
      <Identity {...props} isBlocked={blocking.isBlocked} isMuted={muted !== null} />
      {blocking.isBlocked && (
        <Notice tone="warning">
          <p className="font-semibold">{t('blockedBanner', { name: peerName })}</p>
          <p>{t('blockedBannerB')}</p>
        </Notice>
      )}
      <WaysToReach {...props} isBlocked={blocking.isBlocked} write={close} />
      <SharedMediaSummary read={media} onPress={() => open('media')} />
      <ListGroup variant="list">
        <ListRow icon={<Search />} title={t('searchRow')} onClick={() => open('search')} />
        <ListRow
          icon={<BellOff />}
          title={t('muteRow')}
          caption={
            <span className={muted ? 'font-semibold text-teal' : undefined}>
              {muted ?? t('muteOff')}
            </span>
          }
          onClick={() => setMuteOpen(true)}
        />
      </ListGroup>
      <SafetyRows {...props} blocking={blocking} />
      <MuteSheet
        open={isMuteOpen}
        onOpenChange={setMuteOpen}
        {...{ conversationId, peerName, mute }}
      />
    </div>
  )
}

interface IdentityProps extends Contact {
  isBlocked: boolean
  isMuted: boolean
}

function Identity({ conversation, peerUserId, peerName, isBlocked, isMuted }: IdentityProps) {
  const { t } = useTranslation('details')
  const peer = conversation.participants.find(({ userId }) => userId === peerUserId)
  const picture = useAssetUrl(peer?.avatarUrl)
  const handle = usePersonHandle(peerUserId)
  const presence = usePresence(isBlocked ? null : peerUserId)
  return (
    <div className="flex flex-col items-center pt-2 text-center">
      <PersonAvatar size={92} name={peerName || '?'} src={picture} />
      <h3 className="mt-3 max-w-full text-display font-bold text-heading [overflow-wrap:anywhere]">
        <bdi>{peerName}</bdi>
      </h3>
      <UserHandle username={handle} />
      <PresenceLine {...presence} />
      {isMuted && (
        <Chip icon={<BellOff />} className="mt-3">
          {t('muteChip')}
        </Chip>
      )}
    </div>
  )
}

interface WaysToReachProps extends Pick<Contact, 'peerName' | 'onStartCall'> {
  isBlocked: boolean
  write: () => void
}

function WaysToReach({ peerName, onStartCall, isBlocked, write }: WaysToReachProps) {
  const { t } = useTranslation('details')
  const canCall = useStartCall() !== null
  const call = (kind: CallKind) => {
    if (isBlocked) toast(t('blockedCallToast', { name: peerName }))
    else onStartCall(kind)
  }
  return (
    <div className="flex gap-2">
      <ActionTile icon={<MessageCircle />} label={t('actMessage')} onPress={write} />
      {canCall && (
        <>
          <ActionTile
            icon={<Phone />}
            label={t('actVoice')}
            isDimmed={isBlocked}
            onPress={() => call('audio')}
          />
          <ActionTile
            icon={<Video />}
            label={t('actVideo')}
            isDimmed={isBlocked}
            onPress={() => call('video')}
          />
        </>
      )}
    </div>
  )
}
