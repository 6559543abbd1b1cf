import { lookUp } from '#lib/look-up.ts'
import { DISTANCE_BANDS, type NearbyCard } from '../api/records.ts'

/** Nearest first; within a band the service's order holds. */
export const groupCardsByBand = <Card extends Pick<NearbyCard, 'distanceBand'>>(cards: Card[]) =>
  DISTANCE_BANDS.map((band) => ({
    band,
    cards: cards.filter(({ distanceBand }) => distanceBand === band),
  })).filter((group) => group.cards.length > 0)

const MATCH_REASON_GROUPS = {
  age: ['same_age_band', 'same_help'],
  talking: [
    'same_talks',
    'both_sentences',
    'both_few_words',
    'both_no_words',
    'both_understands_pictures',
    'both_understands_short_instructions',
    'both_needs_time_to_answer',
    'both_uses_gestures',
    'both_repeats_phrases',
  ],
  sounds: ['both_loud_sounds', 'both_sudden_sounds'],
  light: ['both_bright_light'],
  calming: [
    'both_quiet_place',
    'both_firm_hug',
    'both_favourite_toy',
    'both_rocking',
    'both_screen',
    'both_being_alone',
    'both_familiar_person',
  ],
  eating: [
    'both_eats_most_foods',
    'both_very_selective',
    'both_only_certain_textures',
    'both_eats_alone',
    'both_eats_with_help',
  ],
  sleep: [
    'both_fixed_morning_routine',
    'both_fixed_bedtime',
    'both_sleeps_through',
    'both_wakes_at_night',
    'both_hard_to_fall_asleep',
    'both_naps',
  ],
}

type ReasonGroup = keyof typeof MATCH_REASON_GROUPS

export function reasonGroupOf(reason: string): ReasonGroup | 'other' {
  const key = reason.slice(reason.lastIndexOf('.') + 1)
  const groups = Object.keys(MATCH_REASON_GROUPS) as ReasonGroup[]
  return groups.find((group) => MATCH_REASON_GROUPS[group].includes(key)) ?? 'other'
}

/** The service names a text of ours, and may know of one that we have yet to write. */
export const reasonText = (reason: string, texts: Record<string, string>): string =>
  lookUp(texts, /^(?:lumeth\.)?reason\.(.+)$/.exec(reason)?.[1]) ?? reason
