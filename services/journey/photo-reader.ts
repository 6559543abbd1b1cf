import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'
import { BY_ID, createJourneyStore } from './store.ts'

/** Longer than a client waits. */
const SLOW_MS = 30_000

const tablet = (name: string, strength: string | null, tier: string, reason: string) => ({
  name,
  strength,
  form: 'tablet',
  tier,
  reason,
})

const SURE = {
  outcome: 'confident',
  candidates: [tablet('Aripiprazole', '5 mg', 'confident', 'نام و قدرت دارو روی جعبه خواناست.')],
}

const READINGS = {
  unsure: {
    outcome: 'uncertain',
    candidates: [tablet('Clonidine', null, 'uncertain', 'فقط بخشی از نام دیده می‌شود.')],
  },
  several: {
    outcome: 'several',
    candidates: [
      tablet('Methylphenidate', '10 mg', 'uncertain', 'نام خواناست، اما عدد کامل دیده نمی‌شود.'),
      tablet('Methylphenidate', '20 mg', 'uncertain', 'جعبهٔ این قدرت هم همین رنگ است.'),
    ],
  },
  unreadable: { outcome: 'unreadable', candidates: [] },
  empty: { outcome: 'confident', candidates: [] },
}

/**
 * Stands in for the reading of a medicine's box. It never looks at the picture: a word in the file's
 * name chooses the answer, and of any other file it is sure.
 */
export function createPhotoReader(ground: Ground): Route {
  const store = createJourneyStore(ground)
  return route(
    'POST',
    '/v1/persons/:id/medications:recognise',
    { ...BY_ID, body: { photoRef: text() } },
    async ({ caller, params, body: { photoRef } }) => {
      const name = store.photoName(store.ownChild(caller, params.id).id, photoRef)
      if (name.includes('failing')) throw new Refusal(502, 'The reader does not answer')
      if (name.includes('slow')) await new Promise<void>((done) => ground.after(SLOW_MS, done))
      const [, reading = SURE] =
        Object.entries(READINGS).find(([word]) => name.includes(word)) ?? []
      return { ...reading, photoRef, stored: true }
    },
  )
}
