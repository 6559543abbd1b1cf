import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { showDevOtp } from '#core/config/runtime-config.ts'
import type { Persona } from '#core/persona/model.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { CODE_LENGTH, codeIn } from '#lib/digits.ts'
import { fieldsOf } from '#lib/readers.ts'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { accountDeletionApi, deletionWrites } from './account-deletion.ts'
import { type DeletionErrorKind, requestCodeErrorKind } from './deletion-failures.ts'
import { usePendingDeletion } from './use-pending-deletion.ts'

/** For so long nobody is sent another code unasked. */
const CODE_GOOD_MS = 2 * 60_000

interface SentCode {
  at: number
  devCode: string | null
}

/** The last code, which is good for both personas, and after a look at another page. */
let sentCode: SentCode | null = null
onSignOut('stores', () => {
  sentCode = null
})

interface Visit {
  /** How often the code step was entered. */
  entries: number
  code: string
  devCode: string | null
  error: DeletionErrorKind | null
  isConfirming: boolean
  isScheduling: boolean
}

const FRESH_VISIT: Visit = {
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
  const navigate = useNavigate()
  const { pathname, state } = useLocation()
  const [visit, setVisit] = useState(FRESH_VISIT)
  const set = (changes: Partial<Visit>) => setVisit((before) => ({ ...before, ...changes }))
  const isPending = usePendingDeletion(persona) !== undefined
  // Whoever cancels on this page starts from its beginning.
  if (isPending && visit !== FRESH_VISIT) setVisit(FRESH_VISIT)

  const isOpen = useIsShown()

  async function requestCode(): Promise<boolean> {
    const before = sentCode
    const asked: SentCode = { at: Date.now(), devCode: null }
    sentCode = asked
    try {
      const { devCode } = await accountDeletionApi.requestCode()
      asked.devCode = showDevOtp ? devCode : null
      set({ devCode: asked.devCode })
      return true
    } catch (error) {
      if (sentCode === asked) sentCode = before
      set({ error: requestCodeErrorKind(error) })
      return false
    }
  }

  const isComplete = visit.code.length === CODE_LENGTH
  const isReady = isComplete && !visit.isScheduling
  // The code step is an entry of the history, so that every way back leads to the explanation.
  const isAtCode = fieldsOf(state).step === 'code' && visit.entries > 0
  const step = isAtCode ? 'code' : 'explain'

  return {
    ...visit,
    step: isPending ? 'pending' : step,
    isComplete,

    goToCode(): void {
      const isGood = sentCode !== null && Date.now() - sentCode.at < CODE_GOOD_MS
      const devCode = visit.devCode ?? sentCode?.devCode ?? null
      set({ entries: visit.entries + 1, isConfirming: false, devCode })
      void navigate(pathname, { state: { ...state, step: 'code' } })
      // Asked by the press, not by an effect, which may run twice and send two text messages.
      if (visit.entries === 0 && !isGood) void requestCode()
    },

    backToExplanation: () => void navigate(-1),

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
        sentCode = null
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
