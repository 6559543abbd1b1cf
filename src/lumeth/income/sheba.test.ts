/*
 * Tests through the finance client that a sheba is sent in one form however it was typed, and that
 * a wrong one causes no request.
 */
import { expect, test } from 'vitest'
import { answering } from '../testing/answering.ts'
import { createFinanceClient, InvalidShebaError } from './finance-api.ts'

const SHEBA = 'IR062960000000100324200001'

test.each([
  'iban ir06 2960-0000-0010 0324 2000 01',
  `\u202a${SHEBA}\u202c\u200f`,
  SHEBA.slice(2),
  'IR۰۶۲۹۶۰۰۰۰۰۰۰۱۰۰٣٢٤٢٠٠٠٠١',
])('"%s" is sent as the bank takes it', async (typed) => {
  // The answer is empty, so 0001 comes from the number sent.
  const { http, calls } = answering({})
  expect(await createFinanceClient('', http).setPayoutAccount(typed)).toEqual({
    shebaLast4: '0001',
  })
  expect(calls).toEqual([['put', '/me/payout-account', { sheba: SHEBA }]])
})

// In turn: a digit short, a digit over, wrong check digits, a changed last digit, another country.
test.each([
  SHEBA.slice(0, -1),
  `${SHEBA}0`,
  SHEBA.replace('06', '07'),
  SHEBA.replace(/01$/, '02'),
  SHEBA.replace('IR', 'TR'),
])('%s never leaves the device', async (typed) => {
  const { http, calls } = answering({})
  await expect(createFinanceClient('', http).setPayoutAccount(typed)).rejects.toBeInstanceOf(
    InvalidShebaError,
  )
  expect(calls).toEqual([])
})
