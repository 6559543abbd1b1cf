/*
 * Runs createAddresses against a lab service and a clock moved by hand, to check what becomes of
 * an address when requests are lost, late or refused. `family` sets up one family and turns each
 * save into "on", "off", "refused" or "no answer". The tests compare that word with what the
 * service holds, often again after the two minutes in which a lost request may still arrive.
 */
import { expect, test } from 'vitest'
import { wasRefused } from '#core/http/failure.ts'
import { ELHAM } from '../../../services/testing/people.ts'
import { onLab } from '../testing/on-lab.ts'
import { createAddresses } from './address.ts'

const PUT_PLACE = /^PUT .*\/location$/
const GET_LUMETH = /^GET .*\/lumeth$/
const VANAK = { neighbourhoodKey: 'vanak' }
const PUNAK = { neighbourhoodKey: 'punak' }
/**
 * As long as LAST_ARRIVAL_MS in address.ts. If that grew alone, the deletions awaited here would
 * not have run yet.
 */
const TWO_MINUTES = 120_000

function family({ hasJoined = false } = {}) {
  const { lab, clock, lumeth: api, holdBack } = onLab(ELHAM)
  const { peerCare } = lab.driver
  if (hasJoined) peerCare.family(ELHAM, { neighbourhood: 'vanak' })
  else peerCare.fillProfile(ELHAM)
  const { id } = lab.driver.child(ELHAM)
  // Each family gets its own createAddresses, so lost addresses do not carry over between tests.
  // The check for the same person always agrees here.
  const { save, findJoined } = createAddresses({ api, clock, samePersonCheck: () => () => true })
  // "no answer" covers every failure that is not a refusal, including the error that `save` throws
  // itself when an earlier address may still win.
  const saving = (joins: boolean) => (location: typeof VANAK) =>
    save(id, location, joins).then(
      (optIn) => (optIn?.enabled ? 'on' : 'off'),
      (failure) => (wasRefused(failure) ? 'refused' : 'no answer'),
    )
  return {
    lab,
    clock,
    api,
    id,
    holdBack,
    findJoined: () => findJoined(id),
    join: saving(true),
    move: saving(false),
    // Looks into the lab directly instead of sending a request, so a fault or a held request
    // cannot distort it.
    place: () => peerCare.placeOf(ELHAM)?.neighbourhoodKey,
    isOn: async () => (await api.lumeth(id)).enabled,
  }
}

test('a family that withdraws while its move travels stays withdrawn, without an address', async () => {
  const { move, holdBack, api, id, clock, lab, isOn, place } = family({ hasJoined: true })
  const answer = Promise.withResolvers<void>()
  lab.driver.fault({ method: 'PUT', path: '/location', delay: answer.promise })
  const moving = move(PUNAK)
  await clock.settle()
  await api.setLumeth(id, false)
  answer.resolve()
  expect([await moving, await isOn(), place()]).toEqual(['off', false, undefined])
  // The service takes the address of this withdrawn family first; `save` then reads that it takes
  // no part and deletes it again.
  expect([await move(PUNAK), await isOn(), place()]).toEqual(['off', false, undefined])

  await api.setLumeth(id, true)
  const deliver = holdBack(PUT_PLACE)
  expect(await move(PUNAK)).toBe('no answer')
  // At the press the family still took part, so nothing was deleted. The timer set for the lost
  // request asks again two minutes later and finds it withdrawn.
  await api.setLumeth(id, false)
  await deliver()
  await clock.advance(TWO_MINUTES)
  expect([await isOn(), place()]).toEqual([false, undefined])
})

test('an address that arrives after its deletion is deleted once more, unless the family has joined', async () => {
  const { join, holdBack, api, id, clock, place } = family()
  const deliver = holdBack(PUT_PLACE)
  expect(await join(VANAK)).toBe('no answer')
  await deliver()
  expect(place()).toBe('vanak')
  // The first timer cannot read whether the family takes part, so it deletes nothing and sets
  // another. The second one gets through.
  holdBack(GET_LUMETH)
  await clock.advance(TWO_MINUTES)
  expect(place(), 'while the device is offline').toBe('vanak')
  await clock.advance(TWO_MINUTES)
  expect(place()).toBeUndefined()

  const deliverSecond = holdBack(PUT_PLACE)
  expect(await join(VANAK)).toBe('no answer')
  await deliverSecond()
  // Switched on without `save`, so no newer press cancels the timer. It does run, and spares the
  // address because the family now takes part.
  await api.setLumeth(id, true)
  await clock.advance(TWO_MINUTES)
  expect(place()).toBe('vanak')
})

test('nothing is called saved while an earlier address may take its place', async () => {
  const { join, move, findJoined, holdBack, clock, place } = family()
  const deliver = holdBack(PUT_PLACE)
  expect(await join(VANAK)).toBe('no answer')
  // This request is answered. The "no answer" comes from `save`, since the first address may still
  // arrive and replace this one.
  expect(await join(PUNAK)).toBe('no answer')
  await deliver()
  await clock.advance(TWO_MINUTES)
  expect(place()).toBe('vanak')
  // Waiting does not settle the doubt. It takes another save, made when no lost address can arrive
  // any more.
  await expect(findJoined()).rejects.toThrow()
  expect([await move(PUNAK), place()]).toEqual(['on', 'punak'])
  expect(await findJoined()).toMatchObject({ enabled: true })
})

test('an address that was saved at the second press does not outlast the family by the first', async () => {
  const { join, holdBack, api, id, clock, place } = family()
  const deliver = holdBack(PUT_PLACE)
  // Both presses carry the same address, so it does not matter which one the service ends up with.
  // The first still counts as lost, which keeps a deletion due.
  expect([await join(VANAK), await join(VANAK)]).toEqual(['no answer', 'on'])
  await api.setLumeth(id, false)
  await deliver()
  expect(place()).toBe('vanak')
  await clock.advance(TWO_MINUTES)
  expect(place()).toBeUndefined()
})

test('an address is safe, while its family joins, from the deletion that an earlier press still owes', async () => {
  const { join, holdBack, lab, clock, place } = family()
  holdBack(PUT_PLACE)
  expect(await join(VANAK)).toBe('no answer')
  // The first timer now falls due one second into the second press. That press has replaced the
  // first as the current one, so the timer returns without deleting.
  await clock.advance(TWO_MINUTES - 1000)
  const answer = Promise.withResolvers<void>()
  lab.driver.fault({ method: 'PUT', path: '/location', delay: answer.promise })
  const joining = join(VANAK)
  await clock.advance(1000)
  answer.resolve()
  expect([await joining, place()]).toEqual(['on', 'vanak'])
})

test('a second press that is refused leaves nothing of the first', async () => {
  const { join, holdBack, lab, clock, place } = family()
  const deliver = holdBack(PUT_PLACE)
  expect(await join(VANAK)).toBe('no answer')
  await clock.advance(60_000)
  lab.driver.fault({ method: 'PUT', path: '/location', answer: { status: 422 } })
  // The refused press takes over the cleaning up: the first timer lapses, and a new one is set
  // because the first address is still listed as lost.
  expect(await join(PUNAK)).toBe('refused')
  await deliver()
  await clock.advance(TWO_MINUTES)
  expect(place()).toBeUndefined()
})

// With the answer lost, the switch did happen: `save` reads the state back and finds it on. With
// the request lost it reads "off", deletes the address and passes the failure on.
test.each([
  ['answer', 'on', 'vanak'],
  ['request', 'no answer', undefined],
] as const)('a family whose switch lost its %s is "%s"', async (lose, outcome, address) => {
  const { join, lab, place } = family()
  lab.driver.fault({ method: 'PUT', path: '/lumeth', lose })
  expect([await join(VANAK), place()]).toEqual([outcome, address])
})

test('a switch that is refused leaves no address, and is not called refused until that is sure', async () => {
  const { join, lab, place, clock } = family()
  const refusal = { method: 'PUT', path: '/lumeth', answer: { status: 403 } }
  lab.driver.fault(refusal)
  expect([await join(VANAK), place()]).toEqual(['refused', undefined])
  lab.driver.fault(refusal)
  // The failed deletion replaces the refusal as the reason given, so the outcome is "no answer"
  // for as long as the address stands. The timer then removes it.
  lab.driver.fault({ method: 'DELETE', path: '/location', lose: 'request' })
  expect([await join(VANAK), place()]).toEqual(['no answer', 'vanak'])
  await clock.advance(TWO_MINUTES)
  expect(place()).toBeUndefined()
})
