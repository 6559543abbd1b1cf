import type { UserReport } from '#realtime/conversations/conversations-client.ts'

export const reportReasons = [
  { reason: 'spam', text: 'reasonSpam' },
  { reason: 'harassment', text: 'reasonHarassment' },
  { reason: 'inappropriate', text: 'reasonInappropriate' },
  { reason: 'impersonation', text: 'reasonImpersonation' },
  { reason: 'other', text: 'reasonOther' },
] as const

export type ReportReason = UserReport['reason']

/** What somebody typed counts only beside "something else", where the field for it stands. */
export function reportText(reason: ReportReason, typed: string): Pick<UserReport, 'text'> {
  const text = typed.trim()
  return reason === 'other' && text ? { text } : {}
}
