import type { ActiveCallSession, CallRecord } from '#core/records/call.ts'
import { fieldsOf, isRecord, nonEmptyTextOrNull, oneOf, textOf, textsOf } from '#lib/readers.ts'

const optionalText = (value: unknown) => nonEmptyTextOrNull(value) ?? undefined

/** Null for whatever does not name both a call and its room. */
export function asCallRecord(payload: unknown): CallRecord | null {
  const { callId, roomId, caller, pendingUpgrade, ...fields } = fieldsOf(payload)
  if (typeof callId !== 'string' || typeof roomId !== 'string') return null
  return {
    callId,
    roomId,
    conversationId: optionalText(fields.conversationId),
    conversationType: optionalText(fields.conversationType),
    kind: oneOf(['audio', 'video'], fields.kind) ?? undefined,
    caller: isRecord(caller)
      ? { uid: textOf(caller.uid), name: optionalText(caller.name) }
      : undefined,
    calleeUid: optionalText(fields.calleeUid),
    recipients: textsOf(fields.recipients),
    expiresAt: optionalText(fields.expiresAt),
    state: optionalText(fields.state),
    pendingUpgrade: isRecord(pendingUpgrade) ? { by: textOf(pendingUpgrade.by) } : null,
  }
}

export function isCallRecipient(call: CallRecord, userId: string | null): boolean {
  return !!userId && (call.calleeUid === userId || !!call.recipients?.includes(userId))
}

/** The caller, then everybody who was rung. */
export function invitedPeople({ caller, recipients, calleeUid }: CallRecord): string[] {
  const rung = recipients?.length ? recipients : [calleeUid]
  return [...new Set(textsOf([caller?.uid, ...rung]))].filter(Boolean)
}

/** The other side of a call between two. */
export function peerOf({ call, role }: ActiveCallSession): { userId?: string; name?: string } {
  if (role === 'callee') return { userId: call.caller?.uid, name: call.caller?.name }
  return { userId: call.calleeUid ?? call.recipients?.[0] }
}

/** Whether it is the person's own call, which nobody has answered yet. */
export function isUnanswered({ call, role, connectedAt }: ActiveCallSession): boolean {
  return role === 'caller' && connectedAt === null && call.state !== 'accepted'
}
