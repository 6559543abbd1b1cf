import { expect, test } from 'vitest'
import { PersonExistsError } from '#account/child/errors.ts'
import { normaliseOwnPerson } from '#account/child/normalise.ts'
import { createChild } from './create-child.ts'

const CHILD = {
  firstName: 'Tara',
  lastName: 'Azadi',
  dateOfBirth: '2020-01-02',
  sex: 'girl',
} as const

const failing = (error: Error, ...held: object[]) => ({
  createPerson: () => Promise.reject(error),
  myPersons: async () => held.map(normaliseOwnPerson),
})

test.each([
  ['the answer was lost', new TypeError('offline'), CHILD, false],
  ['an earlier try has arrived', new PersonExistsError(), CHILD, false],
  ['the family has another child', new PersonExistsError(), { ...CHILD, firstName: 'Ava' }, true],
])('the child that exists is found when %s', async (_, error, held, isOther) => {
  const found = await createChild(failing(error, { ...held, id: 'p1' }), CHILD)
  expect(found).toMatchObject({ person: { id: 'p1' }, isOther })
})

test('an empty answer is not taken for the child', async () => {
  const api = {
    ...failing(new Error(), { ...CHILD, id: 'p1' }),
    createPerson: async () => normaliseOwnPerson(''),
  }
  expect((await createChild(api, CHILD)).person.id).toBe('p1')
})

test('without a child the failure stands', async () => {
  await expect(createChild(failing(new TypeError('offline')), CHILD)).rejects.toThrow('offline')
})
