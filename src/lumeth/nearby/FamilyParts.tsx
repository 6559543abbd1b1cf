import {
  Heart,
  MessageCircle,
  Moon,
  Sparkles,
  Speech,
  Sprout,
  Sun,
  Users,
  Utensils,
  Volume2,
} from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import type { NearbyCard } from '../api/records.ts'
import { usePartyName } from '../names.ts'
import { avatarRefOf, childLine } from '../rules/labels.ts'
import { reasonGroupOf, reasonText } from './nearby-rules.ts'

/** Where a connected family's buttons lead. */
export interface FamilyDoors {
  /** Left out where no chat can be opened. */
  onOpenChat?: (parentUid: string, name: string | null) => void
  onOpenShared: (personId: string, name: string | null) => void
}

const REASON_ICONS = {
  age: <Sprout />,
  talking: <Speech />,
  sounds: <Volume2 />,
  light: <Sun />,
  calming: <Heart />,
  eating: <Utensils />,
  sleep: <Moon />,
  other: <Sparkles />,
}

export const useFamilyName = (card: NearbyCard | null): string | null =>
  usePartyName(card?.parentUid, card?.parentName, '') || null

interface FamilyHeadProps {
  /** Null for a family that the nearby list does not hold. */
  card: NearbyCard | null
  name: string | null
  /** The family waits for an answer, and its card has the tone of honey. */
  isWaiting: boolean
  hasIcons?: boolean
  /** Drawn beside the distance. */
  badge?: ReactNode
}

/** All that is told of a family before a connection: a parent, a distance, and how the children are alike. */
export function FamilyHead({ card, name, isWaiting, hasIcons = false, badge }: FamilyHeadProps) {
  const { t, i18n } = useTranslation('lumeth')
  const picture = useAssetUrl(avatarRefOf(card?.parentAvatarRef))
  // `t` would translate all fifty reasons anew for every card.
  const reasons = i18n.getResource(i18n.language, 'lumeth', 'reason')
  return (
    <>
      <div className="flex items-start gap-3">
        <Avatar aria-hidden="true" size={48} tone={isWaiting ? 'honey' : 'sage'}>
          {picture && <AvatarImage src={picture} />}
          <AvatarFallback>{name ? [...name][0] : <Users />}</AvatarFallback>
        </Avatar>
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center justify-between gap-x-2 gap-y-1">
            <p className="min-w-0 break-words font-bold leading-tight text-heading">
              <bdi>{name ?? t('card.someFamily')}</bdi>
            </p>
            <div className="flex gap-1">
              {card && <Badge>{t(`card.band.${card.distanceBand}`)}</Badge>}
              {badge}
            </div>
          </div>
          {card && <MutedText>{childLine(card, i18n.language)}</MutedText>}
        </div>
      </div>
      {card && card.reasons.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {[...new Set(card.reasons)].map((reason) => (
            <li key={reason} className="flex max-w-full">
              <Badge
                tone={isWaiting ? 'honey' : 'neutral'}
                icon={hasIcons && REASON_ICONS[reasonGroupOf(reason)]}
                className="min-h-7 flex-initial py-1 text-caption font-medium leading-tight [overflow-wrap:anywhere]"
              >
                {reasonText(reason, reasons)}
              </Badge>
            </li>
          ))}
        </ul>
      )}
    </>
  )
}

export function FamilyActions({ children }: { children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center gap-x-1 gap-y-2 empty:hidden [&>button]:px-3">
      {children}
    </div>
  )
}

export function AnswerButtons({
  busy,
  onAnswer,
}: {
  busy: boolean
  onAnswer: (verb: 'accept' | 'decline') => void
}) {
  const { t } = useTranslation('lumeth')
  return (
    <>
      <AppButton className="grow" disabled={busy} onClick={() => onAnswer('accept')}>
        {t('card.accept')}
      </AppButton>
      <AppButton variant="text" disabled={busy} onClick={() => onAnswer('decline')}>
        {t('card.decline')}
      </AppButton>
    </>
  )
}

interface ConnectedButtonsProps extends FamilyDoors {
  personId: string
  parentUid: string | undefined
  name: string | null
}

export function ConnectedButtons({
  personId,
  parentUid,
  name,
  onOpenChat,
  onOpenShared,
}: ConnectedButtonsProps) {
  const { t } = useTranslation('lumeth')
  const hasChat = onOpenChat && parentUid
  return (
    <>
      {hasChat && (
        <AppButton className="grow" onClick={() => onOpenChat(parentUid, name)}>
          <MessageCircle aria-hidden="true" size={20} />
          {t('card.openChat')}
        </AppButton>
      )}
      <AppButton
        variant={hasChat ? 'text' : 'outline'}
        className={hasChat ? '' : 'grow'}
        onClick={() => onOpenShared(personId, name)}
      >
        {t('card.viewShared')}
      </AppButton>
    </>
  )
}
