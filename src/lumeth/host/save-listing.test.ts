/*
 * Tests that saveListing leaves alone what the form did not touch, even when the stored listing
 * has moved on. Two devices are played by saving again and again from one old snapshot, and the
 * assertions look at the record that each later save gives back.
 */
import { expect, test } from 'vitest'
import { ELHAM, MARYAM } from '../../../services/testing/people.ts'
import type { HostListingFields } from '../api/records.ts'
import { onLab } from '../testing/on-lab.ts'
import { fieldsOfListing, HOST_LISTING_DEFAULTS, saveListing } from './listing.ts'

test('pausing a listing on one device brings back nothing that was changed on another', async () => {
  const { lumeth } = onLab(MARYAM)
  const listing = await lumeth.myHost()
  if (!listing) throw new Error('There is no listing')
  const shown = fieldsOfListing(listing)
  const hourly = (amountToman: number) => ({ price: { kind: 'hourly' as const, amountToman } })
  const save = (touched: Partial<HostListingFields>) =>
    saveListing(lumeth, shown, { ...structuredClone(shown), ...touched })

  await save({ ...hourly(90_000), canHandle: ['toileting'] })
  expect(await save({ listingPaused: true })).toMatchObject({
    ...hourly(90_000),
    canHandle: ['toileting'],
    listingPaused: true,
  })
  // The stored price is free by now, while the snapshot dates from before. Kind and amount must
  // travel together: 70000 alone would end up beside the kind 'free'.
  const free = { price: { kind: 'free' as const, amountToman: null } }
  await save(free)
  expect(await save(hourly(70_000)), 'a kind and its amount').toMatchObject(hourly(70_000))
})

test('a first listing is saved over what another device has begun', async () => {
  const { lumeth, lab } = onLab(ELHAM)
  lab.driver.peerCare.family(ELHAM)
  // Both saves start from the defaults, so the second carries the default education, which must
  // not replace 'BA'.
  const save = (touched: Partial<HostListingFields>) =>
    saveListing(lumeth, HOST_LISTING_DEFAULTS, { ...HOST_LISTING_DEFAULTS, ...touched })
  await save({ education: 'BA' })
  expect(await save({ about: 'Hi' })).toMatchObject({ education: 'BA', about: 'Hi' })
})
