/*
 * Turns a host's profile into short lines of text in the reader's language, one for each subject.
 * `hostFacts` gathers the parts of a line, drops those that are unset and joins the rest with a
 * dot; `childrenAgesPhrase` words the ages for it and can be used alone.
 */
import { isolated } from '#lib/direction-overrides.ts'
import { localizeDigits } from '#ui/time/format.ts'
import type { HostProfile } from '../api/records.ts'
import { formatDecimal, texts } from '../rules/labels.ts'
import './texts.ts'

/**
 * Sorts a copy, so the caller's list keeps its order, and compares as numbers, since sorting as
 * text would put 12 before 3. The oldest is taken off the end to follow the "and": 12, 3, 5
 * becomes "3, 5" and "12".
 */
export function childrenAgesPhrase(ages: number[], language: string): string {
  const t = texts(language)
  const younger = [...ages].sort((a, b) => a - b).map((age) => formatDecimal(age, language, 2))
  const oldest = younger.pop()
  if (!oldest) return t('hostPage.noChildren')
  if (younger.length === 0) return t('hostPage.oneChild', { age: oldest })
  const list = younger.join(t('hostPage.listSep')) + t('hostPage.listAnd') + oldest
  return t('hostPage.manyChildren', { ages: list })
}

/** What a host says of the home, a line for each subject; empty where nothing is said. */
export function hostFacts(
  { whoIsHome, home, availability, experience }: HostProfile,
  language: string,
) {
  const t = texts(language)
  const line = (...parts: (string | false | null | undefined)[]) =>
    parts.filter(Boolean).join(' · ')
  // Tests for null and not for falsy, so that floor 0 is still said. `digits` is the number as
  // shown, `count` the bare number that is passed along to the text.
  const known = (value: number | null, say: (digits: string, count: number) => string) =>
    value !== null && say(formatDecimal(value, language, 2), value)
  // Text of nothing but spaces becomes empty here and is then dropped by `line`.
  const [adults, pets, job] = [whoIsHome.adults, whoIsHome.pets, experience.jobOrTraining].map(
    (text) => text?.trim() && isolated(text.trim()),
  )
  const [from, to] = [availability.from, availability.to].map((at) => localizeDigits(at, language))
  const ages = whoIsHome.otherChildren.map(({ age }) => age)
  return {
    who: line(
      adults && t('hostPage.adults', { adults }),
      childrenAgesPhrase(ages, language),
      pets && t('hostPage.pets', { pets }),
    ),
    home: line(
      known(home.sizeM2, (m2) => t('hostPage.size', { m2 })),
      known(home.floor, (n) => t('hostPage.floorN', { n })),
      home.lift && t('host.home.lift'),
      home.yard && t('host.home.yard'),
      home.stairs && t('host.home.stairs'),
      home.streetNoise && `${t('host.home.street')}: ${t(`host.home.${home.streetNoise}`)}`,
      home.calmRoom && t('host.home.calmRoom'),
    ),
    when: line(
      availability.days.map((day) => t(`host.day.${day}`)).join(t('hostPage.listSep')),
      from && to && t('hostPage.hours', { from, to }),
      known(availability.maxHours, (n, count) => t('hostPage.maxHours', { n, count })),
      known(availability.maxChildren, (n, count) => t('hostPage.maxChildren', { n, count })),
    ),
    experience: line(
      known(experience.yearsWithAutisticChild, (n, count) => t('hostPage.years', { n, count })),
      known(experience.ownChildAge, (n) => t('hostPage.ownChild', { n })),
      job,
    ),
  }
}
