import { useTranslation } from 'react-i18next'
import type { OverviewSection } from '#account/child/records.ts'
import { type Telling, useWrite } from '#ui/use-write.ts'
import { useProfileNames } from '../profile-names.ts'

interface SectionTelling<Words> extends Telling<unknown, Words> {
  /** What was typed outlasts the section. */
  hasWords?: boolean
}

/** A write of a section, whose name a family is told if it goes wrong after they have left. */
export function useSectionWrite<Words = unknown>(
  subject: string,
  section: OverviewSection,
  { hasWords, ...telling }: SectionTelling<Words>,
) {
  const { t } = useTranslation('journey')
  const { sectionTitle } = useProfileNames()
  return useWrite<unknown, Words>(subject, {
    ...telling,
    says(failure, isUnsure, away) {
      if (away === null) return telling.says(failure, isUnsure, away)
      const left = t(`profile.left.${isUnsure ? 'unknown' : 'failed'}`, {
        section: sectionTitle(section),
      })
      return hasWords ? `${left} ${t('profile.left.wordsKept')}` : left
    },
  })
}
