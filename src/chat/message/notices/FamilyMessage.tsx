/*
 * Turns the family messages of the assistant into cards. `type` picks the parser, and a text that
 * cannot be parsed becomes a general note instead of being shown raw. An invitation card joins two
 * sources, the invite in the message and the family list from `useFamilyMembers`, and `stateOf`
 * works out from them where the invitation stands. That state picks the text and decides whether
 * the buttons of `useInvitationAnswer` appear.
 */
import { Copy, Users } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { FamilyMembersList } from '#account/family/family-records.ts'
import { useInvitationAnswer } from '#account/family/use-family-changes.ts'
import { useFamilyMembers } from '#account/family/use-family-members.ts'
import { copyText } from '#core/page/copy-text.ts'
import {
  FAMILY_INVITE_TYPE,
  type FamilyInvite,
  type FamilyRelay,
  parseFamilyInvite,
  parseFamilyRelay,
} from '#lib/messages/family-messages.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { DotSeparator } from '#ui/text/DotJoined.tsx'
import { toast } from '#ui/toast.ts'
import { MessageText } from '../text/MessageText.tsx'
import { CentredNote } from './CentredNote.tsx'

/** What the assistant brings from a member of the family. */
export function FamilyMessage({ type, text }: { type: string; text: string }) {
  const { t } = useTranslation('chat')
  if (type === FAMILY_INVITE_TYPE) {
    const invite = parseFamilyInvite(text)
    if (invite) return <FamilyInviteCard invite={invite} />
    return <CentredNote>{t('message.familyInvite')}</CentredNote>
  }
  // Every type other than the invitation's is read as a relay.
  const relay = parseFamilyRelay(text)
  if (relay) return <FamilyRelayCard relay={relay} />
  return <CentredNote>{t('message.familyRelayPlain')}</CentredNote>
}

/** A message that the assistant has carried. */
function FamilyRelayCard({ relay }: { relay: FamilyRelay }) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  // Copies the relayed text alone, without the heading. The toast waits for the result, so success
  // is told only after `copyText` has reported it.
  const copy = async () => {
    if (await copyText(relay.text)) toast.success(t('actions.copied'))
    else toast.error(t('actions.copyFailed'))
  }
  return (
    <div className="flex">
      <div className="max-w-[92%] rounded-card border border-hairline bg-card py-3 pe-1 ps-4">
        <div className="flex items-start gap-2">
          <div className="min-w-0 flex-1">
            <p className="mb-1 text-caption font-semibold text-text-muted [overflow-wrap:anywhere]">
              {t('message.familyRelay', { name: relay.fromName || t('message.familyMember') })}
              <DotSeparator />
              {t('message.familyRelayVia')}
            </p>
            <MessageText text={relay.text} className="[&_a]:text-teal" />
          </div>
          <button
            type="button"
            aria-label={common('actions.copy')}
            onClick={() => void copy()}
            className="-my-2 grid size-tap flex-none place-items-center rounded-pill text-text-muted hover:text-text"
          >
            <Copy aria-hidden="true" size={18} />
          </button>
        </div>
      </div>
    </div>
  )
}

/** Where an invitation stands; `waiting` alone can be answered. */
function stateOf({ state, invitationId, fromUid }: FamilyInvite, list?: FamilyMembersList) {
  // The message's own word is enough here, so this holds even before the list is there.
  if (state === 'accepted') return 'accepted'
  // Without a list nobody can tell whether the invitation is still open. The card then reads as it
  // does for `waiting` but offers no buttons.
  if (!list) return 'unknown'
  // Must come before the look at the members: a listed invitation stays open to an answer even if
  // its sender is already an active member.
  if (list.invitations.some((each) => each.invitationId === invitationId)) return 'waiting'
  // Example: the invitation is no longer listed and came from `a`. If `a` is an active member, the
  // result is `youAccepted`; if `a` is absent or has another status, it is `settled`.
  const isMember = list.members.some(({ uid, status }) => uid === fromUid && status === 'active')
  return isMember ? 'youAccepted' : 'settled'
}

/**
 * Holds a text for each result of `stateOf`, so a new state needs its entry here.
 */
const TEXTS = {
  accepted: 'message.familyInviteAccepted',
  unknown: 'message.familyInviteFrom',
  waiting: 'message.familyInviteFrom',
  youAccepted: 'message.familyInviteYouAccepted',
  settled: 'message.familyInviteSettled',
} as const

function FamilyInviteCard({ invite }: { invite: FamilyInvite }) {
  const { t } = useTranslation('chat')
  const { data: list } = useFamilyMembers()
  const state = stateOf(invite, list)
  const name = invite.fromName || t('message.familyMember')
  // Runs in every state, as a hook must, though only the buttons of `waiting` call `answer`.
  // `isStill` locks both buttons, while `carries` keeps the busy look to an acceptance.
  const { answer, isStill, carries, problem } = useInvitationAnswer(invite.invitationId, name)
  // An invitation may leave the list while its answer fails. The problem then takes the place of
  // the settled text; without this case it would vanish together with the buttons.
  const hasClosed = state === 'settled' && problem !== null
  return (
    <div className="flex justify-center">
      <div className="max-w-[92%] rounded-card border border-hairline bg-card px-4 py-3">
        <p className="mb-1 flex items-center gap-1.5 text-caption font-semibold text-text-muted">
          <Users aria-hidden="true" size={16} className="flex-none" />
          {t('message.familyInvite')}
        </p>
        {!hasClosed && <p className="[overflow-wrap:anywhere]">{t(TEXTS[state], { name })}</p>}
        {(state === 'waiting' || hasClosed) && problem && (
          <p role="alert" className="mt-2 text-small text-error-text [overflow-wrap:anywhere]">
            {problem}
          </p>
        )}
        {state === 'waiting' && (
          <div className="mt-3 flex gap-2">
            <AppButton
              variant="brand"
              busy={isStill && carries === 'accept'}
              disabled={isStill}
              onClick={() => void answer('accept')}
            >
              {t('message.familyInviteAccept')}
            </AppButton>
            <AppButton variant="text" disabled={isStill} onClick={() => void answer('decline')}>
              {t('message.familyInviteDecline')}
            </AppButton>
          </div>
        )}
      </div>
    </div>
  )
}
