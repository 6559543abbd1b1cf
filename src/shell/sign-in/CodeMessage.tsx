/*
 * Draws the single message below the code boxes: a fault with an optional action beside it, or
 * else a quiet status line. A fault wins over both flags, and isVerifying wins over resent.
 */
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import type { SignInState, shownCodeFault } from './sign-in-flow.ts'

const TEXTS = {
  wrong: 'login2.errWrong',
  expired: 'login2.errExpired',
  blocked: 'login2.blocked',
  cooldown: 'login2.throttleCooldown',
  window: 'login2.throttleWindow',
  network: 'login2.errNet',
  accountType: 'login2.errAccountType',
} as const

interface CodeMessageProps extends Pick<SignInState, 'isVerifying' | 'resent'> {
  fault: ReturnType<typeof shownCodeFault>
  /** What can be done about the fault, if there is something. */
  action?: ReactNode
}

/** The one line under the code that says how things stand. */
export function CodeMessage({ fault, isVerifying, resent, action }: CodeMessageProps) {
  const { t } = useTranslation('auth')
  if (fault) {
    // A fault that is an object brings its own sentence, which is shown as it came. A plain word
    // is looked up in TEXTS, so 'wrong' becomes 'login2.errWrong'.
    return (
      <FieldHint error>
        {typeof fault === 'object' ? fault.message : t(TEXTS[fault])} {action}
      </FieldHint>
    )
  }
  const info = isVerifying ? 'login.verifying' : resent ? 'login2.resent' : 'login.codeSentInfo'
  return (
    <p role="status" className="text-small text-text-muted">
      {t(info)}
    </p>
  )
}
