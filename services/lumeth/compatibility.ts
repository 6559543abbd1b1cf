import type { Listing } from './listing.ts'

interface Child {
  /** The keys of what is chosen in the profile. */
  choices: string[]
  isNonVerbal: boolean
  doseTimes: string[]
}

type Note = [applies: unknown, name: string, params?: Record<string, unknown>]

/** What is worth knowing when this child stays in this home. None of it forbids anything. */
export function notesOn({ choices, isNonVerbal, doseTimes }: Child, listing: Listing) {
  const { home, whoIsHome, cannotHandle } = listing
  const has = (...keys: string[]) => keys.some((key) => choices.includes(key))
  const count = whoIsHome.otherChildren.length
  const floor = home.floor ?? 0
  const needs = {
    non_verbal: isNonVerbal,
    toileting: has('toilet_with_help', 'toilet_not_yet'),
    meltdowns: has('hurts_others_when_upset', 'self_harm'),
    very_active: has('adhd'),
    seizures: has('seizures', 'epilepsy'),
    medication_times: doseTimes.length > 0,
  }
  const notes: Note[] = [
    [has('loud_sounds', 'sudden_sounds') && home.streetNoise === 'busy', 'loud_home'],
    [has('crowds') && count > 1, 'other_children', { count }],
    [has('allergy') && whoIsHome.pets.trim(), 'pets', { pets: whoIsHome.pets }],
    [has('no_danger_sense') && home.stairs, 'stairs'],
    [has('wanders_off') && home.yard, 'wanders'],
    [has('quiet_place', 'being_alone') && !home.calmRoom, 'no_calm_room'],
    [has('puts_things_in_mouth'), 'watch_out', { key: 'puts_things_in_mouth' }],
    [has('new_places'), 'bothers', { key: 'new_places' }],
    ...cannotHandle.map(
      (key): Note =>
        key === 'medication_times'
          ? [needs[key], key, { times: doseTimes }]
          : [needs[key], 'cannot_handle', { key }],
    ),
    // Clients have no sentence for this one, as for any that is newer than they are.
    [floor > 2 && !home.lift, 'no_lift', { detail: 'خانهٔ میزبان آسانسور ندارد' }],
  ]
  return notes
    .filter(([applies]) => applies)
    .map(([, name, params = {}]) => ({ key: `lumeth.compat.${name}`, params }))
}
