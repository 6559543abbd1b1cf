import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { changeGroup } from './change-group.ts'

/** Changes what holds for one member, one at a time. */
export function useMemberActions() {
  const { t } = useTranslation('chat')
  /** What is being done and to whom, such as "grant:usr_1". */
  const [runningKey, setRunningKey] = useState<string | null>(null)

  async function runMemberAction(
    key: string,
    operation: () => Promise<unknown>,
    done: string,
  ): Promise<void> {
    if (runningKey) return
    setRunningKey(key)
    await changeGroup(operation, { done, failed: t('group.toastActionFailed') })
    setRunningKey(null)
  }

  return { runningKey, runMemberAction }
}

export type MemberActions = ReturnType<typeof useMemberActions>
