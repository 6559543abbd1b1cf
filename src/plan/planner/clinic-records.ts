import type { PlanConnection, PlanRef } from '../api/records.ts'
import type { CentreConnection } from '../centres/records.ts'

/** One child at one centre, however often the two were connected. */
export interface ClinicRecord extends PlanRef {
  key: string
  clinicName: string
  live: boolean
  acceptedAt: string | null
  endedAt: string | null
}

export type UnsupportedClinic = Pick<ClinicRecord, 'ownerRef' | 'clinicName'>

export interface ClinicRecords {
  records: ClinicRecord[]
  /** The centres that know several children of this account: a plan does not say whose it is. */
  unsupported: UnsupportedClinic[]
}

const clinicRecordKey = ({ ownerRef, subjectRef }: PlanRef) => `${ownerRef}/${subjectRef}`

/** The first row in this order. One without such a date comes last; of equals, the one that stands first. */
function firstBy<Row extends Pick<ClinicRecord, 'acceptedAt' | 'endedAt'>>(
  rows: readonly Row[],
  order: 'accepted first' | 'ended last',
): Row | undefined {
  const rank = ({ acceptedAt, endedAt }: Row) => {
    const time =
      order === 'accepted first' ? Date.parse(acceptedAt ?? '') : -Date.parse(endedAt ?? '')
    return Number.isNaN(time) ? Number.MAX_SAFE_INTEGER : time
  }
  return [...rows].sort((a, b) => rank(a) - rank(b))[0]
}

export function buildClinicRecords(
  connections: readonly PlanConnection[],
  centres: readonly Pick<CentreConnection, 'clinicId' | 'clinicName'>[],
): ClinicRecords {
  const built: ClinicRecords = { records: [], unsupported: [] }
  for (const first of connections) {
    const { ownerRef, subjectRef } = first
    const rows = connections.filter((row) => row.ownerRef === ownerRef)
    if (rows[0] !== first) continue
    const clinicName = centres.find(({ clinicId }) => clinicId === ownerRef)?.clinicName ?? ownerRef
    if (rows.some((row) => row.subjectRef !== subjectRef)) {
      built.unsupported.push({ ownerRef, clinicName })
      continue
    }
    const live = rows.some(({ state }) => state === 'accepted')
    built.records.push({
      key: clinicRecordKey(first),
      ownerRef,
      subjectRef,
      clinicName,
      live,
      acceptedAt: firstBy(rows, 'accepted first')?.acceptedAt ?? null,
      endedAt: live ? null : (firstBy(rows, 'ended last')?.endedAt ?? null),
    })
  }
  return built
}

/** The family's own choice, else the centre it has been with longest, else the one it left last. */
export function selectClinicRecord(
  records: readonly ClinicRecord[],
  preferredKey: string | null,
): ClinicRecord | null {
  const live = records.filter((record) => record.live)
  return (
    records.find(({ key }) => key === preferredKey) ??
    firstBy(live, 'accepted first') ??
    firstBy(records, 'ended last') ??
    null
  )
}
