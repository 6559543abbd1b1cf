import { useTranslation } from 'react-i18next'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import type { Outcome } from '../reads-and-writes.ts'

/** The family has turned to something else by then. */
const SHOWN_MS = 15_000

/** Watches a write, and tells the family if it goes wrong after they have left the section. */
export function useLateNotice(section: string) {
  const { t } = useTranslation('journey')
  const isOpen = useIsShown()

  return async <Result extends Outcome | null>(
    write: Promise<Result>,
    { hasWords = false } = {},
  ) => {
    let isSignedOut = false
    const forget = onSignOut('stores', () => {
      isSignedOut = true
    })
    const outcome = await write.finally(forget)
    const told: Outcome | null = isOpen.current || isSignedOut ? null : outcome
    if (told === 'failed' || told === 'unknown') {
      toast.warning(t(`profile.left.${told}`, { section }), {
        description: hasWords ? t('profile.left.wordsKept') : undefined,
        duration: SHOWN_MS,
      })
    }
    return outcome
  }
}

export type WatchWrite = ReturnType<typeof useLateNotice>
