import type { TFunction } from 'i18next'
import { useTranslation } from 'react-i18next'
import { branchTitles, useSkillsMap } from '#skills/api/skills-map.ts'
import { localizeDigits } from '#ui/time/format.ts'
import type { CareAccess } from '../api/records.ts'

/** Whether the sentences are about "the therapist", or speak to the practitioner. */
type Reader = 'therapist' | 'you'

/** An access in two sentences. */
export function careAccessSummary(
  { t, language }: { t: TFunction<'care'>; language: string },
  { level, branches }: CareAccess,
  titles: ReadonlyMap<string, string>,
  reader: Reader = 'therapist',
): { level: string; branches: string } {
  function parts(): string {
    if (branches.length === 0) return t('access.branchesAllSentence')
    const named = branches.map((key) => titles.get(key))
    // Naming only those that the map knows would understate what is shared.
    return named.every(Boolean)
      ? t('access.branchesSomeSentence', { list: named.join(t('access.listJoin')) })
      : t('access.branchesCountSentence', {
          n: localizeDigits(branches.length, language),
          count: branches.length,
        })
  }
  return {
    level: t(`level.${level}.${reader === 'you' ? 'sentenceYou' : 'sentence'}`),
    branches: parts(),
  }
}

export function useAccessSummary(access: CareAccess, reader?: Reader) {
  const { t, i18n } = useTranslation('care')
  const titles = branchTitles(useSkillsMap().data)
  return careAccessSummary({ t, language: i18n.language }, access, titles, reader)
}
