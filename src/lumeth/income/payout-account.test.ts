/*
 * Tests what the host is told when the request for a payout account is held back, and which
 * account the service has in the end. Time is moved by hand through the lab's clock.
 */
import { expect, test } from 'vitest'
import { createPresses } from '#core/writes/testing/press.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { onLab } from '../testing/on-lab.ts'
import { payoutAccountWrite } from './payout-account.ts'

/** An account whose check digits are right, by its last digits. */
function account(end: string): string {
  const rest = `0${'0'.repeat(21 - end.length)}${end}`
  // 98 less the remainder by 97 of the 22 digits followed by 182700, which stands for IR and two
  // zeros. BigInt is needed for 28 digits.
  const check = 98n - (BigInt(`${rest}182700`) % 97n)
  return `IR${String(check).padStart(2, '0')}${rest}`
}
/**
 * RIGHT and ALIKE both end in 2222 and differ just before that.
 */
const [WRONG, RIGHT, ALIKE] = [account('11111'), account('22222'), account('32222')]

function host() {
  const { lab, clock, finance, holdBack } = onLab(MARYAM)
  const press = createPresses(clock)
  return {
    clock,
    save: (sheba: string) => press(payoutAccountWrite(finance, sheba), 'payout account'),
    holdBack: () => holdBack(/^PUT .*\/payout-account$/),
    stands: () => lab.driver.finance.incomeOf(MARYAM).payoutAccount?.shebaLast4,
  }
}

test('no account is called saved while a wrong one may still take its place', async () => {
  const { save, holdBack, stands, clock } = host()
  const deliver = holdBack()
  await save(WRONG)
  await save(WRONG)
  const told = await save(RIGHT)
  await clock.advance(60_000)
  // The held request arrives now and sets 1111, so an earlier "saved" for RIGHT would have been
  // untrue.
  await deliver()
  expect([told, stands()]).toEqual(['unsure', '1111'])
  await clock.advance(120_000)
  expect([await save(RIGHT), stands()]).toEqual(['saved', '2222'])
})

test('an account that ends like the one before is not taken for it', async () => {
  const { save, holdBack, clock } = host()
  expect(await save(RIGHT)).toBe('saved')
  // The service already shows 2222, so seeing those digits proves nothing about ALIKE.
  holdBack()
  expect(await save(ALIKE)).toBe('unsure')
  await clock.advance(120_000)
  expect(await save(ALIKE)).toBe('saved')
})
