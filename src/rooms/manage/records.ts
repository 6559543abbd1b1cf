/*
 * Turns untyped answers into the records that the console works with. `recordOfTexts` makes
 * readers for flat records from a list of field names, and the other readers add numbers, flags
 * and nested parts to that pattern. What can't be identified differs by kind: a list entry becomes
 * null, an overview without a role throws, and room controls give a record in any case.
 */
import { fieldsOf, flagOf, isRecord, nonEmptyTextOrNull, numberOf, textOf } from '#lib/readers.ts'
import { type Restriction, type RoomMember, restrictionOf, roomMemberOf } from '../api/records.ts'

export interface ManageOverview {
  myRole: string
  counts: { openReports: number; pins: number }
}

export interface ManageMember extends RoomMember {
  joinedAt: string
  warningCount: number
  openReportCount: number
  restriction: Restriction | null
}

export interface RoomControls {
  /** 0 is off. */
  slowModeSeconds: number
  readOnly: boolean
}

/** Reads these fields as texts, empty where they are missing; without the first there is no record. */
function recordOfTexts<const Name extends string>(id: Name, ...names: Name[]) {
  // For example, `recordOfTexts('userId', 'until')` reads `{ userId: 'u1' }` as `{ userId: 'u1',
  // until: '' }`, and gives null for `{ until: 'x' }`. Fields that aren't named are left out of
  // the result.
  return (value: unknown): Record<Name, string> | null => {
    if (!isRecord(value) || !textOf(value[id])) return null
    const entries = [id, ...names].map((name) => [name, textOf(value[name])])
    return Object.fromEntries(entries)
  }
}

/**
 * Derives a record's type from its reader, without the null, so a field name added to the list
 * appears in the type as well.
 */
type ReadBy<Read extends (value: unknown) => unknown> = NonNullable<ReturnType<Read>>

export const restrictedMemberOf = recordOfTexts('userId', 'displayName', 'until', 'reasonId')
export type RestrictedMember = ReadBy<typeof restrictedMemberOf>

export const bannedMemberOf = recordOfTexts(
  'userId',
  'displayName',
  'at',
  'byName',
  'byUid',
  'reasonId',
)
export type BannedMember = ReadBy<typeof bannedMemberOf>

export const managePinOf = recordOfTexts('messageId', 'byName', 'byUid', 'byRole', 'at')

/**
 * An entry needs an `action` to count. Each field is a text, which lets `timesOf` compare them
 * with `===`; a deed without a reason has an empty `reasonId` here.
 */
export const auditEntryOf = recordOfTexts(
  'action',
  'at',
  'byName',
  'byUid',
  'byRole',
  'targetName',
  'targetUid',
  'reasonId',
)
export type AuditEntry = ReadBy<typeof auditEntryOf>

const reportTextsOf = recordOfTexts(
  'reportId',
  'reportedName',
  'reportedUid',
  'reporterName',
  'reporterUid',
  'kind',
  'reasonId',
  'createdAt',
  'state',
  'note',
  'actionSummary',
)
export type RoomReport = ReadBy<typeof reportTextsOf> & { canAct: boolean }

export function roomReportOf(value: unknown): RoomReport | null {
  const texts = reportTextsOf(value)
  // `canAct` is a flag and can't come from `recordOfTexts`, so it is read separately. A report
  // without an id stays null.
  return texts && { ...texts, canAct: flagOf(fieldsOf(value).canAct) }
}

export function manageOverviewOf(value: unknown): ManageOverview {
  const overview = fieldsOf(value)
  const myRole = nonEmptyTextOrNull(overview.myRole)
  // The role decides which sections open, so an answer without one has to fail the read instead of
  // passing for an overview with nothing to do.
  if (!myRole) throw new Error('The answer holds no role')
  const counts = fieldsOf(overview.counts)
  return {
    myRole,
    counts: { openReports: numberOf(counts.openReports), pins: numberOf(counts.pins) },
  }
}

export function manageMemberOf(value: unknown): ManageMember | null {
  const member = roomMemberOf(value)
  const fields = fieldsOf(value)
  // `roomMemberOf` alone decides whether this is a member; its null is passed on, and missing
  // staff fields don't reject the record.
  return (
    member && {
      ...member,
      joinedAt: textOf(fields.joinedAt),
      warningCount: numberOf(fields.warningCount),
      openReportCount: numberOf(fields.openReportCount),
      restriction: restrictionOf(fields.restriction),
    }
  )
}

export function roomControlsOf(value: unknown): RoomControls {
  const controls = fieldsOf(value)
  return {
    slowModeSeconds: numberOf(controls.slowModeSeconds),
    readOnly: flagOf(controls.readOnly),
  }
}
