import { expect, test } from 'vitest'
import type { PlanConnection } from '../api/records.ts'
import { buildClinicRecords, selectClinicRecord } from './clinic-records.ts'

const row = (ownerRef: string, acceptedAt: string | null, endedAt?: string): PlanConnection => ({
  ownerRef,
  subjectRef: 'nika',
  connectionId: 'c',
  state: endedAt ? 'ended' : 'accepted',
  acceptedAt,
  endedAt: endedAt ?? null,
})

test('makes one record of all connections with a centre, and none where it has two children', () => {
  const rows = [
    row('a', '2024', '2025'),
    row('b', null, '2023'),
    row('c', '2020'),
    row('a', '2026'),
    row('b', '2024', '2025'),
    { ...row('c', '2021'), subjectRef: 'arad' },
  ]
  expect(buildClinicRecords(rows, [{ clinicId: 'a', clinicName: 'Baran' }])).toMatchObject({
    records: [
      { key: 'a/nika', clinicName: 'Baran', live: true, acceptedAt: '2024', endedAt: null },
      { key: 'b/nika', clinicName: 'b', live: false, acceptedAt: '2024', endedAt: '2025' },
    ],
    unsupported: [{ ownerRef: 'c' }],
  })
})

test.each<[string, PlanConnection[], string | null, string | undefined]>([
  ['what was chosen', [row('a', '2020'), row('b', '2020', '2021')], 'b/nika', 'b'],
  ['the oldest live one', [row('a', '2019', '2020'), row('b', '2024'), row('c', '2022')], 'x', 'c'],
  ['one with a date', [row('a', null), row('b', 'once'), row('c', '2024')], null, 'c'],
  ['the first of equals', [row('a', null), row('b', null)], null, 'a'],
  ['the one left last', [row('a', '2019', '2020'), row('b', '2018', '2022')], null, 'b'],
  ['nothing', [], 'a/nika', undefined],
])('opens %s', (_, rows, preferred, centre) => {
  expect(selectClinicRecord(buildClinicRecords(rows, []).records, preferred)?.ownerRef).toBe(centre)
})
