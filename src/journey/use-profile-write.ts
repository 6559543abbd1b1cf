import { useTranslation } from 'react-i18next'
import type { Saved } from '#core/writes/create-writes.ts'
import { useWrite } from '#ui/use-write.ts'

interface ProfileTelling<Result, Words> {
  failed: string
  /** What is said when the change may have been saved all the same. */
  unsure?: string
  onSaved?(saved: Saved<Result, Words>): void
  /** Nothing was typed. Otherwise the words outlast their form, and whoever comes back finds them again. */
  hasNoWords?: boolean
}

/** A write of one part of the profile, which a family is told by its name if it fails after they have left. */
export function useProfileWrite<Result = unknown, Words = unknown>(
  subject: string,
  part: string,
  { failed, unsure, ...ending }: ProfileTelling<Result, Words>,
) {
  const { t } = useTranslation('journey')
  return useWrite<Result, Words>(subject, {
    ...ending,
    says(_, isUnsure, away) {
      if (away === null) return isUnsure ? (unsure ?? t('profile.notKnownIfSaved')) : failed
      const left = t(`profile.left.${isUnsure ? 'unknown' : 'failed'}`, { section: part })
      return ending.hasNoWords ? left : `${left} ${t('profile.left.wordsKept')}`
    },
  })
}
