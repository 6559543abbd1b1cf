import { expect, test } from 'vitest'
import { DEFAULT_SWITCHES } from '../ground/config.ts'
import { prepareData } from '../ground/data.ts'
import { openDatabase } from '../ground/database.ts'
import { createGround } from '../ground/ground.ts'
import { createRandom } from '../ground/random.ts'
import { answerFrom } from '../ground/router.ts'
import { createFakeClock } from '../testing/fake-clock.ts'
import { createTill } from './orders.ts'
import { createBank } from './service.ts'

function shop() {
  const settings = {
    switches: DEFAULT_SWITCHES,
    legal: null,
    licenceRequired: true,
    mediaHosts: null,
  }
  const ground = createGround(openDatabase(), createFakeClock(), createRandom(1), settings)
  const bank = createBank(ground)
  prepareData(ground, [bank], false)
  const heard: string[] = []
  const till = createTill(ground, 'shop', {
    onPaid: () => heard.push('paid'),
    onFailed: () => heard.push('failed'),
  })
  const returnUrl = 'http://app.lab/shop?tab=1'
  const open = () =>
    till.open({ uid: 'u', subject: 's', title: '<b>', amountToman: 9000, returnUrl })
  const visit = (method: string, path: string) => {
    const call = {
      method,
      url: new URL('http://bank.lab'),
      headers: new Headers(),
      body: new Uint8Array(),
    }
    return answerFrom(bank.routes, path, call, ground.tokens.authenticate, expect.unreachable)
  }
  return { heard, open, visit }
}

test.each([
  ['pay', 'fail', 'paid'],
  ['fail', 'pay', 'failed'],
])('an order ends once: %s, then %s', async (first, second, result) => {
  const { heard, open, visit } = shop()
  const { orderId } = open()
  expect(open().orderId).toBe(orderId)
  expect(await (await visit('GET', `/orders/${orderId}`))?.text()).not.toContain('<b>')

  for (const choice of [first, second]) {
    const answer = await visit('POST', `/orders/${orderId}/${choice}`)
    expect(answer?.headers.get('Location')).toBe(
      `http://app.lab/shop?tab=1&order=${orderId}&result=${result}`,
    )
  }
  expect(heard).toEqual([result])
  expect(open().orderId).not.toBe(orderId)
})
