/*
 * Runs `listingWrite` against a lab service, with faults put in its way, to show that saving a few
 * answers leaves the rest of a listing alone. Each test presses save through `host` and then looks
 * at the outcome or at what the service holds.
 */
import { expect, test } from 'vitest'
import { createPresses } from '#core/writes/testing/press.ts'
import { ELHAM, MARYAM } from '../../../services/testing/people.ts'
import { onLab } from '../testing/on-lab.ts'
import {
  answersOf,
  fieldsOfListing,
  type ListingAnswers,
  listingWrite,
  withAnswers,
} from './listing.ts'

function host(phone: string) {
  const { lab, clock, lumeth } = onLab(phone)
  const press = createPresses(clock)
  return {
    lab,
    // Builds a new write for each call, so the listing is read afresh before it is sent.
    save: (answers: ListingAnswers) => press(listingWrite(lumeth, answers)),
    listing: lumeth.myHost,
  }
}

test('pausing a listing on one device brings back nothing that was changed on another', async () => {
  const { save, listing } = host(MARYAM)
  const price = { kind: 'hourly', amountToman: 90_000 }
  await save({ price, 'home.floor': 3, canHandle: ['toileting'] })
  expect(await save({ listingPaused: true })).toBe('saved')
  expect(await listing()).toMatchObject({
    listingPaused: true,
    price,
    home: { floor: 3 },
    canHandle: ['toileting'],
  })
})

// There is no listing to build on, so the answers are laid over `HOST_LISTING_DEFAULTS`, whose
// hours are 16:00 to 20:00.
test('a first listing has what was not touched as it is offered', async () => {
  const { save, listing, lab } = host(ELHAM)
  lab.driver.peerCare.family(ELHAM)
  await save({ education: 'BA' })
  expect(await listing()).toMatchObject({
    education: 'BA',
    availability: { from: '16:00', to: '20:00' },
  })
})

// The service drops the child of age 0, so comparing with the raw answers would find no match. In
// the second half the request itself is lost, nothing has changed, and the outcome is `unsure`.
test('a listing is found as the service has read it, whatever else was changed', async () => {
  const { save, lab } = host(MARYAM)
  lab.driver.fault({ method: 'PUT', path: '/me/host', lose: 'answer' })
  expect(await save({ 'whoIsHome.otherChildren': [{ age: 4 }, { age: 0 }] })).toBe('saved')
  lab.driver.fault({ method: 'PUT', path: '/me/host', lose: 'request' })
  expect(await save({ about: 'Welcome' })).toBe('unsure')
})

// The read in `known` fails before `send`, hence `refused` and not `unsure`.
test('nothing is sent, and nobody is left in doubt, while the listing cannot be read', async () => {
  const { save, lab } = host(MARYAM)
  lab.driver.fault({ method: 'GET', path: '/me/host', answer: { status: 503 }, times: 9 })
  expect(await save({ about: 'Welcome' })).toBe('refused')
  expect(lab.driver.peerCare.listingOf(MARYAM)?.about).not.toBe('Welcome')
})

// Starting from an empty object proves that `answersOf` leaves out no field.
test('a listing is the sum of its answers', async () => {
  const listing = await host(MARYAM).listing()
  if (!listing) throw new Error('There is no listing')
  const fields = fieldsOfListing(listing)
  expect(withAnswers({} as never, answersOf(fields))).toEqual(fields)
})
