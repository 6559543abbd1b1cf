import { type QueryKey, useIsMutating, useMutation } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'

type Switches = Record<string, boolean | undefined>

/**
 * Saves what a switch has changed, and lets the service's answer replace the read: the switch moves
 * only then. A write counts as pending also in a sheet that was closed and opened meanwhile.
 * Call it inside the sheet: what fails once that has gone is told by a toast, under `sheetTitle`.
 */
export function useSwitchWrite<Change extends object>(
  queryKey: QueryKey,
  save: (change: Change) => Promise<object | null>,
  sheetTitle: string,
) {
  const { t } = useTranslation('settings')
  const isShown = useIsShown()

  /** Reads all switches: the answer may have been lost, or have named only a part of them. */
  const readAgain = () => queryClient.invalidateQueries({ queryKey, refetchType: 'all' })

  async function checkFailed(change: Change, isSamePerson: () => boolean) {
    await readAgain()
    const held = queryClient.getQueryData<Switches | null>(queryKey)
    const isMade = Object.entries(change).every(([id, wanted]) => (held?.[id] !== false) === wanted)
    if (isMade || isShown.current || !isSamePerson()) return
    toast.error(sheetTitle, { description: t('v1.notifSaveFailed') })
  }

  const write = useMutation({
    mutationKey: queryKey,
    // Without a network it would otherwise wait in silence, and hold every switch.
    networkMode: 'always',
    async mutationFn(change: Change) {
      const isSamePerson = samePersonCheck()
      const answer = await save(change).catch((failure: unknown) => {
        if (isSamePerson()) void checkFailed(change, isSamePerson)
        throw failure
      })
      if (!isSamePerson()) return
      if (answer) void keepAnswer(queryClient, queryKey, answer)
      void readAgain()
    },
  })
  return {
    send: write.mutate,
    isPending: useIsMutating({ mutationKey: queryKey }) > 0,
    /** The last change, if it is not known to be saved. */
    failed: write.isError ? write.variables : undefined,
  }
}
