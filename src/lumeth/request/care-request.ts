import type { CareRequest, HostProfile } from '../api/records.ts'

/** The family has read another price than the one that it would be asked for. */
export class PriceChangedError extends Error {
  override name = 'PriceChangedError'
}

export const hasSamePrice = ({ price: one }: HostProfile, { price: other }: HostProfile) =>
  one.kind === other.kind && one.amountToman === other.amountToman

/** What a family can open to a host, in the order in which it is offered. */
export const SHAREABLE_SECTIONS = [
  'talks_understands',
  'bothers',
  'calms',
  'likes',
  'day_and_night',
  'does_alone',
  'watch_out',
  'medication',
] as const

/** Whether this window is what the request would have made. The host may have answered it by now. */
export function isWindowOf(request: CareRequest, window: CareRequest): boolean {
  const facts = ({ hostUid, personId, startsAt, endsAt, note, sections }: CareRequest) =>
    JSON.stringify([
      hostUid,
      personId,
      Date.parse(startsAt),
      Date.parse(endsAt),
      note,
      [...sections].sort(),
    ])
  return facts(window) === facts(request)
}
