import type { ParseKeys } from 'i18next'
import { spokenAge } from '#account/child/age.ts'
import { oneOf } from '#lib/readers.ts'
import type { BranchOverview, NodeStatus } from '../api/records.ts'
import { type BranchProgress, type ConfirmationCounts, reportedOnlyCount } from './branches.ts'

export type GrowthText = (
  key: ParseKeys<'skills'>,
  values?: Record<string, string | number>,
) => string

/** A number in the digits of the language. */
export type Digits = (value: number) => string

/** The values of a text that counts: `n` is what is read, `count` chooses between singular and plural. */
export const counted = (digits: Digits, count: number) => ({ n: digits(count), count })

/** The values of a text that says an age. */
export function aged(digits: Digits, months: number) {
  const age = spokenAge(months)
  return { ...age, n: digits(age.count) }
}

const CONFIRMATIONS = [
  ['mine', 'confirmedMine'],
  ['practitioner', 'confirmed'],
  ['family', 'confirmedFamily'],
  ['other', 'confirmedAny'],
] as const

function confirmationLines(
  t: GrowthText,
  digits: Digits,
  counts: ConfirmationCounts,
  scope: 'map' | 'sentence',
): string[] {
  return CONFIRMATIONS.filter(([who]) => counts[who] > 0).map(([who, key]) =>
    t(`growth.${scope}.${key}`, counted(digits, counts[who])),
  )
}

/** The line of a branch's card on the map; null when there is nothing to tell. */
export function branchSummaryLine(
  t: GrowthText,
  digits: Digits,
  branch: BranchOverview,
  counts: ConfirmationCounts,
): string | null {
  const reported = reportedOnlyCount(branch)
  const parts = [
    branch.achieved > 0 && t('growth.map.does', counted(digits, branch.achieved)),
    ...confirmationLines(t, digits, counts, 'map'),
    reported > 0 && t('growth.map.reported', counted(digits, reported)),
  ]
  return parts.filter(Boolean).join(t('growth.listSep')) || null
}

/** Where a child stands on a branch and, with its status, on one step of it. */
export function branchSentence(
  t: GrowthText,
  digits: Digits,
  name: string,
  branch: BranchProgress,
  counts: ConfirmationCounts,
  stepStatus?: NodeStatus | null,
): string {
  const reported = reportedOnlyCount(branch)
  const step = oneOf(['unknown', 'emerging', 'not_yet', 'lost'], stepStatus)
  const parts = [
    branch.achieved > 0 && t('growth.sentence.does', { name, ...counted(digits, branch.achieved) }),
    step && t(`growth.sentence.step.${step}`, { name }),
    ...confirmationLines(t, digits, counts, 'sentence'),
    reported > 0 && t('growth.sentence.reported', counted(digits, reported)),
  ]
  return parts.filter(Boolean).join(' ')
}

/** A hint of fewer words explains nothing. */
export const hasThreeWords = (text: string | null | undefined) =>
  (text?.match(/\S+/g)?.length ?? 0) >= 3
