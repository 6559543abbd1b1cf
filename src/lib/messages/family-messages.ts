import { withoutDirectionOverrides } from '../direction-overrides.ts'
import { textOf } from '../readers.ts'

/** Types of messages that family members get through the assistant; the text is a JSON object. */
export const FAMILY_INVITE_TYPE = 'family_invite'
const FAMILY_RELAY_TYPE = 'family_relay'

const ID_PREFIXES = ['fam-inv-', 'fam-rly-']

export interface FamilyInvite {
  invitationId: string
  fromUid: string
  fromName: string
  state: 'accepted' | 'pending'
}

export interface FamilyRelay {
  relayId: string
  fromUid: string
  fromName: string
  text: string
}

export function isFamilyMessageType(type: string | null | undefined): boolean {
  return type === FAMILY_INVITE_TYPE || type === FAMILY_RELAY_TYPE
}

export function isHiddenFamilyMessage(
  type: string | null | undefined,
  familyMembersEnabled: boolean,
): boolean {
  return !familyMembersEnabled && isFamilyMessageType(type)
}

export function isHiddenFamilyMessageId(
  messageId: string | null | undefined,
  familyMembersEnabled: boolean,
): boolean {
  return !familyMembersEnabled && ID_PREFIXES.some((prefix) => messageId?.startsWith(prefix))
}

/** Reads the fields of a message of one kind; what is no text counts as empty. */
function fieldReader(text: string, kind: string): ((name: string) => string) | null {
  if (!text.startsWith('{')) return null
  try {
    const fields = JSON.parse(text) as Record<string, unknown>
    if (fields.kind !== kind) return null
    return (name) => textOf(fields[name])
  } catch {
    return null
  }
}

export function parseFamilyInvite(text: string): FamilyInvite | null {
  const field = fieldReader(text, FAMILY_INVITE_TYPE)
  if (!field?.('invitation_id') || !field('from_uid')) return null
  return {
    invitationId: field('invitation_id'),
    fromUid: field('from_uid'),
    fromName: withoutDirectionOverrides(field('from_name')).trim(),
    state: field('state') === 'accepted' ? 'accepted' : 'pending',
  }
}

export function parseFamilyRelay(text: string): FamilyRelay | null {
  const field = fieldReader(text, FAMILY_RELAY_TYPE)
  if (!field?.('relay_id') || !field('from_uid') || !field('text')) return null
  return {
    relayId: field('relay_id'),
    fromUid: field('from_uid'),
    fromName: withoutDirectionOverrides(field('from_name')).trim(),
    text: field('text'),
  }
}
