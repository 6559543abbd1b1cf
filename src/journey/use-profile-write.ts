import { useTranslation } from 'react-i18next'
import { type Telling, useWrite } from '#ui/use-write.ts'

interface ProfileTelling<Result, Words> extends Telling<Result, Words> {
  /** What was typed outlasts its form. */
  hasWords?: boolean
}

/** A write of one part of the profile, which a family is told by its name if it fails after they have left. */
export function useProfileWrite<Result = unknown, Words = unknown>(
  subject: string,
  part: string,
  { hasWords, ...telling }: ProfileTelling<Result, Words>,
) {
  const { t } = useTranslation('journey')
  return useWrite<Result, Words>(subject, {
    ...telling,
    says(failure, isUnsure, away) {
      if (away === null) return telling.says(failure, isUnsure, away)
      const left = t(`profile.left.${isUnsure ? 'unknown' : 'failed'}`, { section: part })
      return hasWords ? `${left} ${t('profile.left.wordsKept')}` : left
    },
  })
}
