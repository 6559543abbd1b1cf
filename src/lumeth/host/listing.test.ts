import { expect, test } from 'vitest'
import { ELHAM, MARYAM } from '../../../services/testing/people.ts'
import { onLab } from '../testing/on-lab.ts'
import { answersOf, fieldsOfListing, findAnswers, saveAnswers, withAnswers } from './listing.ts'

test('pausing a listing on one device brings back nothing that was changed on another', async () => {
  const { lumeth } = onLab(MARYAM)
  const price = { kind: 'hourly', amountToman: 90_000 }
  await saveAnswers(lumeth, { price, 'home.floor': 3, canHandle: ['toileting'] })
  const paused = await saveAnswers(lumeth, { listingPaused: true })
  expect(paused).toMatchObject({ price, home: { floor: 3 }, canHandle: ['toileting'] })
  expect(await lumeth.myHost()).toEqual(paused)
})

test('a first listing has what was not touched as it is offered', async () => {
  const { lumeth, lab } = onLab(ELHAM)
  lab.driver.peerCare.family(ELHAM)
  expect(await findAnswers(lumeth, { education: 'BA' })).toBeNull()
  expect(await saveAnswers(lumeth, { education: 'BA' })).toMatchObject({
    education: 'BA',
    availability: { from: '16:00', to: '20:00' },
  })
})

test('answers stand as the service has read them, whatever else was changed', async () => {
  const { lumeth } = onLab(MARYAM)
  const children = { 'whoIsHome.otherChildren': [{ age: 4 }, { age: 0 }] }
  await saveAnswers(lumeth, { ...children, about: 'Hi' })
  await saveAnswers(lumeth, { about: 'Welcome' })
  expect(await findAnswers(lumeth, children)).toMatchObject({ about: 'Welcome' })
  expect(await findAnswers(lumeth, { about: 'Hi' })).toBeNull()
})

test('a listing is the sum of its answers', async () => {
  const listing = await onLab(MARYAM).lumeth.myHost()
  if (!listing) throw new Error('There is no listing')
  const fields = fieldsOfListing(listing)
  expect(withAnswers({} as never, answersOf(fields))).toEqual(fields)
})
