import { Bell, BellOff, CalendarClock, LogOut, ScrollText, Search } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import type { JumpRequest } from '#chat/window/chat-window-props.ts'
import type { RoomSubscription } from '#core/records/room.ts'
import { fieldsOf } from '#lib/readers.ts'
import { notifyLevels } from '#realtime/chat/notify-level.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Loaded } from '../manage/Loaded.tsx'
import { useRoomText } from '../manage/RoomManageUiParts.tsx'
import { roomPaths } from '../rules/addresses.ts'
import { roomChoices } from './choices.ts'
import { RoomEventsPanel } from './events/RoomEventsPanel.tsx'
import { ModerationNotices } from './moderation/ModerationNotices.tsx'
import { PinnedBar } from './PinnedBar.tsx'
import { RoomChat } from './RoomChat.tsx'
import { RoomHeader, RoomStrips, type RoomViewProps } from './RoomHeader.tsx'
import { RuleList } from './RuleList.tsx'
import { useRefusals } from './use-refusals.ts'
import type { RoomReads } from './use-room.ts'

/** A room as its members see it. */
export function MemberView({ reads, ...props }: RoomViewProps & { reads: RoomReads }) {
  const { roomId, room, actions } = props
  const { busy, change } = actions
  const { me, pins = [] } = reads
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const [isSearching, setSearching] = useSearchOnArrival()
  const [showsEvents, setShowsEvents] = useState(false)
  const [showsRules, setShowsRules] = useState(false)
  const [isLeaving, setLeaving] = useState(false)
  const [jumpRequest, setJumpRequest] = useState<JumpRequest | null>(null)
  const hasRules = room.rules.length > 0
  const Mute = room.muted ? BellOff : Bell
  useRefusals(roomId, reads.readMeAgain)

  const level = me?.notifyLevel ?? room.notifyLevel
  useEffect(() => {
    notifyLevels.setConversationNotifyLevel(roomId, level)
    return () => notifyLevels.clearConversationNotifyLevel(roomId)
  }, [roomId, level])

  return (
    <>
      <RoomHeader {...props}>
        <IconButton aria-label={t('details.actionSearch')} onClick={() => setSearching(true)}>
          <Search aria-hidden="true" size={22} />
        </IconButton>
        <IconButton
          aria-label={t(room.muted ? 'room.unmute' : 'room.mute')}
          // Not disabled, or the keyboard would lose its place.
          aria-disabled={busy}
          className="aria-disabled:opacity-45"
          onClick={() => change(roomChoices.muted(roomId, !room.muted), t('room.muteFailed'))}
        >
          <Mute aria-hidden="true" size={22} />
        </IconButton>
        <PanelButton label={t('room.events')} isOpen={showsEvents} onChange={setShowsEvents}>
          <CalendarClock aria-hidden="true" size={22} />
        </PanelButton>
        {hasRules && (
          <PanelButton label={t('rules.title')} isOpen={showsRules} onChange={setShowsRules}>
            <ScrollText aria-hidden="true" size={22} />
          </PanelButton>
        )}
        <IconButton aria-label={t('room.leave')} disabled={busy} onClick={() => setLeaving(true)}>
          <LogOut aria-hidden="true" size={22} className="rtl:-scale-x-100" />
        </IconButton>
      </RoomHeader>
      {/* The strips and panels share one area, which gives way first: one can write above a keyboard. */}
      <section
        aria-label={room.title}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and may hold nothing to focus.
        tabIndex={0}
        className="min-h-0 shrink-[1000] divide-y divide-hairline overflow-y-auto border-b border-hairline -outline-offset-2"
      >
        <RoomStrips {...props} />
        {pins.length > 0 && (
          <PinnedBar
            pins={pins}
            onChoose={({ messageId, preview }) =>
              setJumpRequest({ messageId, text: preview, nonce: Date.now() })
            }
          />
        )}
        <div className="space-y-2 px-3 py-2 empty:hidden">
          {showsRules && hasRules && (
            <div className="px-1 py-1.5">
              <RuleList title={t('rules.title')} rules={room.rules} />
            </div>
          )}
          {showsEvents && (
            <Loaded read={reads.events} lines={1}>
              {(events) => (
                <RoomEventsPanel
                  {...{ roomId, events, busy, change }}
                  onJoinLive={({ eventId }) => void navigate(roomPaths.live(roomId, eventId))}
                  onOpen={({ eventId }) => void navigate(roomPaths.event(roomId, eventId))}
                />
              )}
            </Loaded>
          )}
          {room.subscription && (
            <RoomGraceBanner
              subscription={room.subscription}
              renewing={busy}
              toldPrice={actions.toldPrice}
              onRenew={() => actions.join({ renew: true })}
            />
          )}
          {me && <ModerationNotices me={me} />}
        </div>
      </section>
      <RoomChat
        {...{ roomId, jumpRequest, isSearching }}
        title={room.title}
        myRole={room.myRole}
        pausedText={me?.readOnly ? t('modstate.readOnlyTitle') : undefined}
        members={reads.members}
        onSearchingChange={setSearching}
      />
      <ConfirmSheet
        open={isLeaving}
        onOpenChange={setLeaving}
        title={t('room.leaveTitle')}
        description={t('room.leaveBody')}
        cancelLabel={t('room.stay')}
        confirmLabel={t('room.leaveConfirm')}
        onConfirm={() => {
          setLeaving(false)
          actions.leave()
        }}
      />
    </>
  )
}

/** Opens the search if the room's details asked for it, but not again after a reload or a step back. */
function useSearchOnArrival() {
  const { state, search } = useLocation()
  const navigate = useNavigate()
  const isAsked = Boolean(fieldsOf(state).search)
  const searching = useState(isAsked)
  useEffect(() => {
    if (isAsked) void navigate({ search }, { replace: true })
  }, [isAsked, search, navigate])
  return searching
}

interface PanelButtonProps {
  label: string
  isOpen: boolean
  onChange: (isOpen: boolean) => void
  children: ReactNode
}

function PanelButton({ label, isOpen, onChange, children }: PanelButtonProps) {
  return (
    <IconButton
      aria-label={label}
      aria-expanded={isOpen}
      onClick={() => onChange(!isOpen)}
      className="aria-expanded:bg-sage-tint aria-expanded:text-sage-text"
    >
      {children}
    </IconButton>
  )
}

interface RoomGraceBannerProps {
  subscription: RoomSubscription
  renewing: boolean
  toldPrice: number | undefined
  onRenew: () => void
}

function RoomGraceBanner(props: RoomGraceBannerProps) {
  const { subscription, renewing, toldPrice, onRenew } = props
  const { t, day } = useRoomText()
  const [appearedAt] = useState(Date.now)
  const until = Date.parse(subscription.graceUntil ?? '')
  if (!(until > appearedAt)) return null
  return (
    <Notice tone="warning" data-testid="room-grace">
      <div className="flex items-center gap-3">
        <p className="flex-1">{t('paid.graceBanner', { date: day(until) })}</p>
        <AppButton variant="brand" size="sm" busy={renewing} value={toldPrice} onClick={onRenew}>
          {t('paid.renew')}
        </AppButton>
      </div>
    </Notice>
  )
}
