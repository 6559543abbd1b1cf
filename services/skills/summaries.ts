/*
 * Words an event on a step as a Persian sentence. It resolves the finding through the same
 * statusAfter that the standing uses, so both read a "seen" from a given role alike.
 */
import type { SkillsEvent, Status } from './events.ts'
import type { Step } from './map.ts'
import { statusAfter } from './standing.ts'

const SAID: Record<Status, string> = {
  achieved: 'یاد گرفته است.',
  // Clients know this ending, and reword it for a therapist.
  reported: 'شما دیده\u200cاید.',
  emerging: 'در حال یادگیری است.',
  not_yet: 'هنوز نه.',
  lost: 'این روزها انجامش نمی‌دهد.',
  unknown: 'هنوز نمی‌دانیم.',
  not_due: 'برای سال‌های بعد است.',
  not_applicable: 'فعلاً کنار گذاشته شد.',
}

export const sentenceOf = (step: Step, status: Status) => `${step.title}: ${SAID[status]}`

/** The service speaks Persian, whatever the language of the client. */
export function summariesOf(step: Step, event: SkillsEvent) {
  const { type, finding, actorRole, detail } = event
  const therapist = event.actorLabel ?? 'درمانگر'
  // An event without a finding counts as unknown here. For a note or a logged practice that
  // sentence is replaced below; for a practitioner's "seen", the status chooses between
  // "confirmed" and "has seen".
  const status = statusAfter(step, finding ?? 'unknown', actorRole)
  let summary = sentenceOf(step, status)
  if (type === 'note_added') summary = `${step.title}: ${therapist} یادداشتی نوشت.`
  else if (type === 'practice_logged') summary = `تمرین «${detail}» انجام شد.`
  else if (actorRole === 'practitioner' && finding === 'seen') {
    summary = `${step.title}: ${therapist} ${status === 'achieved' ? 'تأیید کرد' : 'دیده است'}.`
  }
  return { summary, familySummary: summary }
}
