import { useTranslation } from 'react-i18next'
import { FAMILY_INVITE_TYPE, parseFamilyInvite, parseFamilyRelay } from '#lib/family-messages.ts'
import { CentredNote } from './CentredNote.tsx'
import { FamilyInviteCard } from './FamilyInviteCard.tsx'
import { FamilyRelayCard } from './FamilyRelayCard.tsx'

/** What the assistant brings from a member of the family. */
export function FamilyMessage({ type, text }: { type: string; text: string }) {
  const { t } = useTranslation('chat')
  if (type === FAMILY_INVITE_TYPE) {
    const invite = parseFamilyInvite(text)
    if (invite) return <FamilyInviteCard invite={invite} />
    return <CentredNote>{t('message.familyInvite')}</CentredNote>
  }
  const relay = parseFamilyRelay(text)
  if (relay) return <FamilyRelayCard relay={relay} />
  return <CentredNote>{t('message.familyRelayPlain')}</CentredNote>
}
