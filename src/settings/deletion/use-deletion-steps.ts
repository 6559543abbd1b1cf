import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { showDevOtp } from '#core/config/runtime-config.ts'
import type { Persona } from '#core/persona/model.ts'
import { CODE_LENGTH, codeIn } from '#lib/digits.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { accountDeletionApi, deletionWrites } from './account-deletion.ts'
import { type DeletionErrorKind, requestCodeErrorKind } from './deletion-failures.ts'
import { usePendingDeletion } from './use-pending-deletion.ts'

interface Visit {
  step: 'explain' | 'code'
  /** How often the code step was entered. */
  entries: number
  code: string
  devCode: string | null
  error: DeletionErrorKind | null
  isConfirming: boolean
  isScheduling: boolean
}

const FRESH_VISIT: Visit = {
  step: 'explain',
  entries: 0,
  code: '',
  devCode: null,
  error: null,
  isConfirming: false,
  isScheduling: false,
}

/** One visit of the deletion page: from the explanation over the code to the last question. */
export function useDeletionSteps(persona: Persona, onScheduled: () => void) {
  const { t } = useTranslation('settings')
  const [visit, setVisit] = useState(FRESH_VISIT)
  const set = (changes: Partial<Visit>) => setVisit((before) => ({ ...before, ...changes }))
  const isPending = usePendingDeletion(persona) !== undefined
  // Whoever cancels on this page starts from its beginning.
  if (isPending && visit !== FRESH_VISIT) setVisit(FRESH_VISIT)

  const isOpen = useIsShown()

  async function requestCode(): Promise<boolean> {
    try {
      const { devCode } = await accountDeletionApi.requestCode()
      set({ devCode: showDevOtp ? devCode : null })
      return true
    } catch (error) {
      set({ error: requestCodeErrorKind(error) })
      return false
    }
  }

  const isComplete = visit.code.length === CODE_LENGTH
  const isReady = isComplete && !visit.isScheduling

  return {
    ...visit,
    step: isPending ? ('pending' as const) : visit.step,
    isComplete,

    goToCode(): void {
      set({ step: 'code', entries: visit.entries + 1 })
      // Asked by the press, not by an effect, which may run twice and send two text messages.
      if (visit.entries === 0) void requestCode()
    },

    backToExplanation: () => set({ step: 'explain', isConfirming: false }),

    type: (typed: string) => set({ code: codeIn(typed), error: null }),

    async resend(): Promise<void> {
      set({ error: null })
      if ((await requestCode()) && isOpen.current) toast.success(t('deletion.resent'))
    },

    setConfirming: (wanted: boolean) => set({ isConfirming: wanted && isReady }),

    async confirm(): Promise<void> {
      if (!isReady) return
      set({ error: null, isScheduling: true })
      const outcome = await deletionWrites.schedule(persona, visit.code)
      if (outcome === 'abandoned') return
      if (outcome === 'done') {
        toast.success(t('deletion.scheduledToast'))
        if (isOpen.current) onScheduled()
      } else if (isOpen.current) {
        set({ error: outcome, code: '', isConfirming: false, isScheduling: false })
      } else {
        toast.error(t(`deletion.err.${outcome}`))
      }
    },
  }
}

export type DeletionSteps = ReturnType<typeof useDeletionSteps>
