import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { formatToman } from '#ui/text/money.ts'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { hasSeenCommunityRules, wasWelcomed } from '../rules/marks.ts'
import { COMMUNITY_PRINCIPLES } from '../rules/rooms.ts'
import { RoomHeader, RoomStrips, type RoomViewProps } from './RoomHeader.tsx'
import { RuleList } from './RuleList.tsx'

/** A room before one joins it. */
export function StrangerView(props: RoomViewProps) {
  const { roomId, room, actions } = props
  const { t, i18n } = useTranslation('rooms')
  const [isWelcoming, setWelcoming] = useState(false)
  const price = `${room.priceToman} ${actions.toldPrice}`
  return (
    <>
      <RoomHeader {...props} />
      <div className="flex-none border-b border-hairline">
        <RoomStrips {...props} />
      </div>
      <section
        aria-label={room.title}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds nothing to focus.
        tabIndex={0}
        className="min-h-0 flex-1 overflow-y-auto px-gutter py-5 -outline-offset-2"
      >
        <div className="mx-auto max-w-[38rem] space-y-4">
          {room.description && (
            <WrittenText className="text-text-secondary">{room.description}</WrittenText>
          )}
          {room.rules.length > 0 && (
            <Card>
              <RuleList title={t('rules.title')} rules={room.rules} />
            </Card>
          )}
          <p className="text-small text-text-muted">{t('preview.visibleAfterJoin')}</p>
          {room.priceToman !== null && (
            <div data-testid="room-price" className="rounded-card bg-cream-warm px-4 py-3.5">
              <p className="text-lead font-bold text-heading">
                {t('paid.perMonth', { amount: formatToman(room.priceToman, i18n.language) })}
              </p>
              <p className="mt-1 text-small text-text-secondary">{t('paid.note')}</p>
            </div>
          )}
        </div>
      </section>
      <PinnedFooter>
        <AppButton
          variant="primary"
          size="lg"
          block
          busy={actions.busy}
          value={price}
          onClick={() => (wasWelcomed(roomId) ? actions.join() : setWelcoming(true))}
        >
          {t(room.invited ? 'preview.joinInvited' : 'preview.join')}
        </AppButton>
      </PinnedFooter>
      {/* It closes once the service has agreed, or asks for money. */}
      {isWelcoming && !wasWelcomed(roomId) && (
        <WelcomeSheet
          rules={room.rules}
          price={price}
          busy={actions.busy}
          onAgree={() => actions.join({ agreed: true })}
          onClose={() => {
            setWelcoming(false)
            actions.callOffJoining()
          }}
        />
      )}
    </>
  )
}

interface WelcomeSheetProps {
  rules: readonly string[]
  price: string
  busy: boolean
  onAgree: () => void
  onClose: () => void
}

function WelcomeSheet({ rules, price, busy, onAgree, onClose }: WelcomeSheetProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'welcome' })
  const [isFirstVisit] = useState(() => !hasSeenCommunityRules())
  return (
    <DetailSheet
      title={t('title')}
      status={t(isFirstVisit ? 'body' : 'bodyReturning')}
      onClose={onClose}
      footer={
        <div className="space-y-2">
          <AppButton variant="brand" size="lg" block busy={busy} value={price} onClick={onAgree}>
            {t('agree')}
          </AppButton>
          <AppButton size="lg" block onClick={onClose}>
            {t('notNow')}
          </AppButton>
        </div>
      }
    >
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds nothing to focus. */}
      <div tabIndex={0} className="space-y-5">
        {isFirstVisit && (
          <RuleList
            title={t('communityTitle')}
            rules={COMMUNITY_PRINCIPLES.map((name) => t(`community.${name}`))}
          />
        )}
        {rules.length > 0 && <RuleList title={t('roomRulesTitle')} rules={rules} />}
        {rules.length === 0 && !isFirstVisit && (
          <p className="text-text-secondary">{t('noRoomRules')}</p>
        )}
      </div>
    </DetailSheet>
  )
}
