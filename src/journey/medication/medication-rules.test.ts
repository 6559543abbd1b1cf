import { expect, it } from 'vitest'
import { type DoseAnswers, newMedicationOf } from './medication-rules.ts'

const schedule = { amountPerDose: '5 ml', frequency: 'once', times: ['08:00'], timezone: 'A/B' }
const box = { name: 'Zinc', strength: '', form: null, photoRef: null }
const words = {
  endsOn: (day: string) => `Ends on ${day}`,
  eachTime: (amount: string) => `Each time ${amount}`,
}

it.each<[Partial<DoseAnswers>, object]>([
  [{}, { ongoing: true, schedule }],
  [
    { duration: 'until', until: '2027-01-05', note: 'With food' },
    { note: 'Ends on 2027-01-05\nWith food', schedule },
  ],
  [
    { duration: 'needed', asNeeded: true, schedule: null },
    { asNeeded: true, note: 'Each time 5 ml' },
  ],
  [
    { times: [''], schedule: null },
    { ongoing: true, note: 'Each time 5 ml' },
  ],
  [{ amountPerDose: '', schedule: null }, { ongoing: true }],
])('loses nothing of the answers %j, and sends nothing empty', (changes, sent) => {
  const answers: DoseAnswers = {
    ...schedule,
    frequency: 'once',
    duration: 'ongoing',
    until: '',
    note: '',
    asNeeded: false,
    schedule,
    ...changes,
  }
  expect(newMedicationOf(box, answers, 'now', words)).toStrictEqual({
    name: 'Zinc',
    startedAt: 'now',
    ...sent,
  })
})
