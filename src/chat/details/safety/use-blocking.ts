import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '#ui/toast.ts'

interface Blocking {
  blockedByMe: boolean
  /** False when the person could not be blocked; why not has been said by then. */
  onBlock: () => Promise<boolean>
  onUnblock: () => Promise<boolean>
}

/**
 * Blocks and unblocks a person. `isBlocked` changes only once the service has done it: elsewhere a
 * wish shows at once, but here people look whether they are safe.
 */
export function useBlocking({ blockedByMe, onBlock, onUnblock }: Blocking) {
  const { t } = useTranslation('details')
  const [before, setBefore] = useState<boolean | null>(null)

  async function change(fulfil: () => Promise<boolean>): Promise<boolean> {
    setBefore(blockedByMe)
    try {
      return await fulfil()
    } finally {
      setBefore(null)
    }
  }

  return {
    isBlocked: before ?? blockedByMe,
    isChanging: before !== null,
    block: () => change(onBlock),
    async unblock(): Promise<void> {
      if (await change(onUnblock)) toast.success(t('unblockToast'))
    },
  }
}
