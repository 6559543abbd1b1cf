import { BadgeCheck, Clock, Link2 } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import type { NearbyCard } from '../api/records.ts'
import { useConnection } from '../connections/connection.ts'
import { ResponsibilityNote } from '../parts/ResponsibilityNote.tsx'
import { OneStar } from '../parts/StarRating.tsx'
import { hostedLabel, priceLabel, ratingLabel } from '../rules/labels.ts'
import {
  AnswerButtons,
  ConnectedButtons,
  FamilyActions,
  type FamilyDoors,
  FamilyHead,
  useFamilyName,
} from './FamilyParts.tsx'

const STATE_AFTER = { request: 'requested', accept: 'connected', decline: 'none' } as const

type ConnectionState = NearbyCard['connection']

interface NearbyCardViewProps extends FamilyDoors {
  card: NearbyCard
  onOpenHost: (parentUid: string) => void
}

export function NearbyCardView({ card, onOpenHost, ...doors }: NearbyCardViewProps) {
  const { t } = useTranslation('lumeth')
  const name = useFamilyName(card)
  /** What an action has made of the card; it holds until the list itself tells of a change. */
  const [own, setOwn] = useState<{ from: ConnectionState; to: ConnectionState } | null>(null)
  if (own && own.from !== card.connection) setOwn(null)
  const state = own?.to ?? card.connection
  const isWaiting = state === 'incoming'
  const { busy, change } = useConnection(card.personId, (verb) =>
    setOwn({ from: card.connection, to: STATE_AFTER[verb] }),
  )

  return (
    <Card
      role="article"
      aria-label={name ?? t('card.someFamily')}
      tone={isWaiting ? 'honey' : 'plain'}
      className="flex flex-col gap-3"
    >
      <FamilyHead
        card={card}
        name={name}
        isWaiting={isWaiting}
        hasIcons
        badge={card.host && <Badge tone="info">{t('card.host')}</Badge>}
      />
      {card.host && <HostBadge {...card.host} />}
      <FamilyActions>
        {state === 'none' && (
          <AppButton className="grow" busy={busy} onClick={() => change('request', card.personId)}>
            {t('card.request')}
          </AppButton>
        )}
        {state === 'requested' && (
          <p className="flex grow items-center gap-1.5 text-small font-medium text-text-secondary">
            <Clock aria-hidden="true" size={16} />
            {t('card.requested')}
          </p>
        )}
        {isWaiting && (
          <>
            <p className="flex grow-[3] items-center gap-1.5 text-small font-semibold text-honey-deep">
              <Link2 aria-hidden="true" size={16} />
              {t('card.incoming')}
            </p>
            <AnswerButtons busy={busy} onAnswer={(verb) => change(verb, card.connectionId)} />
          </>
        )}
        {state === 'connected' && (
          <ConnectedButtons
            {...doors}
            personId={card.personId}
            parentUid={card.parentUid}
            name={name}
          />
        )}
        {card.host && (
          <AppButton variant="text" onClick={() => onOpenHost(card.parentUid)}>
            {t('card.viewHost')}
          </AppButton>
        )}
      </FamilyActions>
    </Card>
  )
}

function HostBadge({ price, rating, verified, hostedCount }: NonNullable<NearbyCard['host']>) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  return (
    <div className="grid gap-1.5 border-t border-hairline pt-3 text-small">
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <p className="text-body font-semibold text-heading">{priceLabel(price, language)}</p>
        <p className="flex items-center gap-1 text-text-secondary">
          {rating.count > 0 && <OneStar isFilled size={16} />}
          {ratingLabel(rating.avg, rating.count, language)}
        </p>
      </div>
      <p className="flex items-center gap-2 text-text-muted">
        {verified.identity ? (
          <Badge tone="sage" icon={<BadgeCheck />}>
            {t('card.verifiedIdentity')}
          </Badge>
        ) : (
          <Badge tone="warning">{t('card.unverified')}</Badge>
        )}
        {hostedLabel(hostedCount, language)}
      </p>
      <ResponsibilityNote className="text-caption text-text-muted" />
    </div>
  )
}
