import type { JourneyClient } from '#account/child/journey-client.ts'
import type { CatalogueChoice, OverviewSection } from '#account/child/records.ts'
import { statusOf } from '#core/http/failure.ts'
import { type Clock, wait } from '#core/page/clock.ts'
import { displacedChoices, visibleCatalogue } from '#journey/sections/catalogue-rules.ts'
import type { SkillsClient } from '../api/skills-client.ts'

export const dailyLifeSection = 'daily_life'

const GROUP_ORDER = ['schooling', 'school_support', 'communicates_with', 'knows_diagnosis']

/** The skills service hears of the journey's items some seconds after they are written. */
const dailyLifeRecheckDelays: readonly number[] = [1500, 3000, 6000]

export interface LifeGroup {
  key: string
  singleSelect: boolean
  choices: CatalogueChoice[]
}

export function lifeGroups(section: OverviewSection, ageYears: number | null): LifeGroup[] {
  const offered = visibleCatalogue(section.catalog, () => false)
  return GROUP_ORDER.flatMap((key) => {
    const settings = section.groups?.find((group) => group.key === key)
    const isTooYoung = ageYears !== null && ageYears < (settings?.fromAgeYears ?? -Infinity)
    if (isTooYoung || !section.catalog.some(({ group }) => group === key)) return []
    const choices = offered.filter(({ group }) => group === key)
    return { key, singleSelect: settings?.singleSelect ?? false, choices }
  })
}

/** A group's picks after a tap on one of its choices. */
export function picksAfter(
  catalog: readonly CatalogueChoice[],
  group: Pick<LifeGroup, 'singleSelect'>,
  picks: readonly string[],
  key: string,
): string[] {
  if (picks.includes(key)) return picks.filter((other) => other !== key)
  if (group.singleSelect) return [key]
  const displaced = displacedChoices(catalog, key)
  return [...picks.filter((other) => !displaced.includes(other)), key]
}

interface LifeServices {
  journey: Pick<JourneyClient, 'addProfileItem'>
  skills: Pick<SkillsClient, 'findProfile' | 'overview'>
  clock: Clock
  isSamePerson: () => boolean
}

/** The saving of one child's everyday life, over as many tries as it takes. */
export function createLifeSaver(personId: string, services: LifeServices) {
  const { journey, skills, clock, isSamePerson } = services
  let written: string[] = []
  let baseline: Promise<number | null> | undefined

  async function countSetAside(): Promise<number | null> {
    try {
      const profile = isSamePerson() && (await skills.findProfile(personId))
      if (!profile || !isSamePerson()) return null
      const { branches } = await skills.overview(profile.id)
      return branches.reduce((sum, { notApplicable }) => sum + notApplicable, 0)
    } catch {
      return null
    }
  }

  return {
    /** Fails at the first write that does. The next call goes on from there. */
    async save(keys: readonly string[]): Promise<void> {
      // Counted once: by a second try, the first one's writes have moved it.
      baseline ??= countSetAside()
      await baseline
      // What is picked no longer may be displaced now, and has to be written anew if it comes back.
      written = written.filter((key) => keys.includes(key))
      for (const choiceKey of keys.filter((key) => !written.includes(key))) {
        try {
          await journey.addProfileItem(personId, { sectionKey: dailyLifeSection, choiceKey })
        } catch (failure) {
          // The service holds it already, as after an answer that was lost.
          if (statusOf(failure) !== 409) throw failure
        }
        written.push(choiceKey)
      }
    },

    /** How many more steps are set aside than before the save; 0 also when nobody can tell. */
    async recheck(): Promise<number> {
      const before = (await baseline) ?? null
      if (before === null) return 0
      for (const delayMs of dailyLifeRecheckDelays) {
        await wait(clock, delayMs)
        const now = await countSetAside()
        if (now === null) break
        if (now !== before) return now - before
      }
      return 0
    },
  }
}
