import { expect, test, vi } from 'vitest'
import type { Withdrawal } from './finance-api.ts'
import { doubleWithdrawal, newWithdrawal } from './withdrawals.ts'

const at = (requestedAt: string, part: Partial<Withdrawal> = {}): Withdrawal => ({
  id: requestedAt,
  amountToman: 100_000,
  status: 'pending',
  reason: null,
  requestedAt: `2026-01-01T${requestedAt}Z`,
  decidedAt: null,
  ...part,
})

test.each<[string, Withdrawal[], boolean]>([
  ['at one moment', [at('10:00:30'), at('10:00:00')], true],
  ['minutes apart', [at('10:05:00'), at('10:00:00')], false],
  ['of other amounts', [at('10:00:30', { amountToman: 100_001 }), at('10:00:00')], false],
  ['of which one is paid', [at('10:00:30'), at('10:00:00', { status: 'paid' })], true],
  ['of which one is rejected', [at('10:00:30'), at('10:00:00', { status: 'rejected' })], false],
  ['without a time', [at('', { requestedAt: '' }), at('10:00:00', { requestedAt: '' })], false],
])('two withdrawals %s', (_, all, isDouble) => {
  expect(doubleWithdrawal([at('09:00:00'), ...all]) !== null).toBe(isDouble)
})

test('a withdrawal that stood before is not taken for the one just asked for', async () => {
  const [old, other, own] = [at('09:00:00'), at('10:00:00', { amountToman: 5 }), at('10:00:01')]
  const read = vi.fn(async () => [old])
  const { known, find } = newWithdrawal(read, 100_000)
  const sought = { known: await known(), id: '', words: null, beyond: 0 }
  read.mockResolvedValue([other, old])
  expect(await find(sought)).toBeNull()
  read.mockResolvedValue([own, other, old])
  expect(await find(sought)).toBe(own)
})
