/**
 * Holds the choices that each profile section offers, and decides which of them can stand
 * together. Small helpers turn word lists into choices, and `SECTIONS` combines these with
 * explicit entries for exclusions, retirements and merges. A stored or requested key goes through
 * `choiceOf` first, and `contradict` then compares the choices that come out.
 */
interface Choice {
  key: string
  group?: string
  /** Named on one side only; it holds in both directions. */
  excludes?: string[]
  /** Whoever holds it keeps it; nobody can choose it anew. */
  retired?: true
  /**
   * The key of another choice in the same section. `choiceOf` follows it, so it must lead to an
   * existing key and never back to itself.
   */
  mergedInto?: string
}

export interface Section {
  key: string
  name: string
  /** Holds for the groups that `groups` does not list. */
  exclusiveGroups?: true
  groups?: { key: string; singleSelect: boolean; fromAgeYears?: number }[]
  catalog: Choice[]
}

/**
 * Splits at any whitespace, so a list may run over several lines. It must not begin or end with
 * whitespace, which would add an empty key.
 */
const choices = (keys: string, group?: string): Choice[] =>
  keys.split(/\s+/).map((key) => ({ key, group }))

/** In everyday life, a key begins with its group. */
const answers = (group: string, values: string) =>
  choices(values.replace(/\w+/g, `${group}_$&`), group)

/**
 * `degrees('eating', 'eats')` gives `eats_alone`, `eats_with_help` and `eats_not_yet`, all in the
 * group `eating`.
 */
const degrees = (group: string, verb: string) =>
  choices(`${verb}_alone ${verb}_with_help ${verb}_not_yet`, group)

const schoolHelp = answers(
  'school_support',
  'shadow_teacher private_tutor resource_room therapy_at_school',
)
const noSchoolHelp = answers('school_support', 'none not_studying studies_alone')
/**
 * Kinds of help may be combined, but each answer from `noSchoolHelp` excludes every other key in
 * this list. `school_support_none` therefore clashes with `school_support_shadow_teacher`, while
 * that one and `school_support_private_tutor` stand together.
 */
const schoolSupport = [...schoolHelp, ...noSchoolHelp].map(({ key }) => key)

/**
 * Items store these keys. If one is dropped from here, `choiceOf` finds nothing for the items that
 * hold it; `retired` or `mergedInto` keeps them resolvable.
 */
export const SECTIONS: readonly Section[] = [
  {
    key: 'talks_understands',
    name: 'حرف زدن و فهمیدن',
    catalog: choices(`understands_pictures understands_short_instructions needs_time_to_answer
      uses_gestures repeats_phrases answers_yes_no points_to_ask`),
  },
  {
    key: 'bothers',
    name: 'چیزهای آزاردهنده',
    catalog: [
      { key: 'loud_sounds' },
      { key: 'sudden_sounds', excludes: ['loud_sounds'] },
      ...choices('crowds bright_light touch smells plan_change waiting new_places certain_clothes'),
    ],
  },
  {
    key: 'calms',
    name: 'چیزهای آرام‌کننده',
    catalog: choices(`quiet_place firm_hug music favourite_toy water rocking screen being_alone
      familiar_person`),
  },
  {
    key: 'likes',
    name: 'علاقه‌ها',
    catalog: [
      ...choices(
        'trains cars water drawing music numbers_letters animals puzzles screens outdoors',
        'interests',
      ),
      {
        key: 'eats_most_foods',
        group: 'food',
        excludes: ['very_selective', 'only_certain_textures'],
      },
      ...choices('very_selective only_certain_textures', 'food'),
    ],
  },
  {
    key: 'day_and_night',
    name: 'روز و شب',
    catalog: [
      ...choices('fixed_morning_routine fixed_bedtime'),
      { key: 'sleeps_through', excludes: ['wakes_at_night'] },
      ...choices('wakes_at_night hard_to_fall_asleep'),
      { key: 'naps', retired: true },
    ],
  },
  {
    key: 'does_alone',
    name: 'کارهای مستقل',
    exclusiveGroups: true,
    catalog: [
      ...degrees('eating', 'eats'),
      ...degrees('toilet', 'toilet'),
      ...degrees('dressing', 'dresses'),
      ...degrees('washing', 'washes'),
    ],
  },
  {
    key: 'watch_out',
    name: 'نکته‌های ایمنی',
    catalog: [
      ...choices('allergy wanders_off self_harm hurts_others_when_upset seizures adhd'),
      { key: 'epilepsy', mergedInto: 'seizures' },
      ...choices('puts_things_in_mouth no_danger_sense'),
    ],
  },
  { key: 'medication', name: 'داروها', catalog: [] },
  {
    key: 'daily_life',
    name: 'زندگی روزمره',
    groups: [
      { key: 'schooling', singleSelect: true },
      { key: 'school_support', singleSelect: false, fromAgeYears: 6 },
      { key: 'communicates_with', singleSelect: false },
      { key: 'knows_diagnosis', singleSelect: true, fromAgeYears: 8 },
    ],
    catalog: [
      ...answers(
        'schooling',
        'mainstream_school special_school home_schooling left_school vocational_training working none',
      ),
      ...schoolHelp,
      ...noSchoolHelp.map((choice) => ({
        ...choice,
        excludes: schoolSupport.filter((key) => key !== choice.key),
      })),
      ...answers('communicates_with', 'speech pictures device signs gestures'),
      ...answers('knows_diagnosis', 'yes partly not_yet unsure'),
    ],
  },
]

/** The choice that this key stands for today. */
export function choiceOf(section: Section, key: string): Choice | undefined {
  const choice = section.catalog.find((one) => one.key === key)
  // `epilepsy` yields the `seizures` entry itself, not a copy, so callers may compare results by
  // identity.
  return choice?.mergedInto ? choiceOf(section, choice.mergedInto) : choice
}

/** Whether two different choices cannot both be true of a child. */
export function contradict(section: Section, one: Choice, other: Choice): boolean {
  // Only `sudden_sounds` names `loud_sounds`, yet the pair clashes in either order.
  if (one.excludes?.includes(other.key) || other.excludes?.includes(one.key)) return true
  if (!one.group || one.group !== other.group) return false
  const group = section.groups?.find(({ key }) => key === one.group)
  // Two `schooling` answers clash by `singleSelect`, and `eats_alone` with `eats_with_help` by
  // `exclusiveGroups`. The section `likes` has neither setting, so its group `food` alone forbids
  // nothing.
  return group ? group.singleSelect : section.exclusiveGroups === true
}
