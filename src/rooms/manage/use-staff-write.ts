import { useTranslation } from 'react-i18next'
import { queryClient } from '#core/cache/query-client.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { roomManageKey } from '../api/keys.ts'
import { toastManageError } from './labels.ts'
import './texts.ts'

interface Ending {
  /** The toast. */
  says?: string
  /** Not called once the caller has left the page: another member's sheet may be open by then. */
  onDone?: () => void
}

/** One write of the staff at a time. It is busy until the console shows what came of it. */
export function useStaffWrite(roomId: string) {
  const { t } = useTranslation('rooms')
  const { busy, alone } = useOneAtATime()
  const isShown = useIsShown()

  async function run(send: () => Promise<unknown>, { says, onDone }: Ending): Promise<void> {
    const isSamePerson = samePersonCheck()
    const readAgain = () => queryClient.invalidateQueries({ queryKey: roomManageKey(roomId) })
    try {
      await send()
    } catch (error) {
      if (!isSamePerson()) return
      toastManageError(error, t)
      // Only the answer may have been lost, or somebody else on the team was faster.
      void readAgain()
      return
    }
    if (!isSamePerson()) return
    if (says) toast.success(says)
    if (isShown.current) onDone?.()
    await readAgain()
  }

  function write(send: () => Promise<unknown>, ending: Ending = {}): void {
    void alone(() => run(send, ending))
  }

  return { busy, write }
}
