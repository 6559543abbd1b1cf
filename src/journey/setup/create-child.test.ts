import { expect, test } from 'vitest'
import { normaliseOwnPerson } from '#account/child/normalise.ts'
import { createChild, findChild } from './create-child.ts'

const CHILD = {
  firstName: 'Tara',
  lastName: 'Azadi',
  dateOfBirth: '2020-01-02',
  sex: 'girl',
} as const

test.each([
  ['the one that was described', CHILD, false],
  ['another one', { ...CHILD, firstName: 'Ava' }, true],
])('the child that a family has is %s', async (_, held, isOther) => {
  const myPersons = async () => [normaliseOwnPerson({ ...held, id: 'p1' })]
  expect(await findChild({ myPersons }, CHILD)).toMatchObject({ person: { id: 'p1' }, isOther })
})

test('an empty answer is not taken for the child', async () => {
  const createPerson = async () => normaliseOwnPerson('')
  await expect(createChild({ createPerson }, CHILD)).rejects.toThrow('holds no person')
})
