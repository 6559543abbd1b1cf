import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import type { NewPerson } from '#account/child/records.ts'
import { invalidateIdentityMe } from '#core/cache/identity.ts'
import { getPendingLegal } from '#core/legal/consent.ts'
import type { LegalVersions } from '#core/legal/legal-versions.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { PERSONA_HOMES, type Persona } from '#core/persona/model.ts'
import { useWrite } from '#ui/use-write.ts'
import { type JoinRequest, joinAs, openAccount } from './join.ts'
import { type JoinFailure, type JoinMode, joinFailure, joinProblem } from './persona-failures.ts'

interface Attempt {
  request: JoinRequest
  child: NewPerson | null
}

/** Sends the last step of joining, and knows what became of it. */
export function useJoin(mode: JoinMode, birthDate: string | undefined) {
  const { t } = useTranslation(['auth', 'common'])
  const navigate = useNavigate()
  const { active, personas } = usePersonas()
  const joining = useWrite<void, Attempt>('joining', {
    says: (error) => t(joinProblem(joinFailure(error, mode))),
    onSaved({ carries, isWanted }) {
      // An account that opens takes the screens of the registration away.
      if (!isWanted && mode !== 'registration') return
      void navigate(PERSONA_HOMES[carries.request.persona], { replace: true })
    },
  })
  const [failure, setFailure] = useState<Exclude<JoinFailure, { kind: 'terms' }> | null>(null)
  /** The attempt that waits for the terms to be accepted. */
  const [refused, setRefused] = useState<{ attempt: Attempt; versions: LegalVersions | null }>()
  /** The persona that was joined already, though the account has not been read again since. */
  const joined = useRef<Persona>(undefined)

  async function send({ request, child }: Attempt): Promise<void> {
    const { persona } = request
    if (mode === 'registration') return openAccount(request, child)
    await joinAs(request, {
      isFurther: mode === 'add',
      isHeld: personas.includes(persona) || joined.current === persona,
      isActive: persona === (active ?? 'guardian'),
      birthDate,
      onHeld() {
        joined.current = persona
      },
    })
    void invalidateIdentityMe()
  }

  const submit = (attempt: Attempt) =>
    joining.write({
      carries: attempt,
      second: 'nothing',
      async send() {
        setFailure(null)
        setRefused(undefined)
        try {
          await send(attempt)
        } catch (error) {
          const failed = joinFailure(error, mode)
          if (failed.kind === 'terms') setRefused({ attempt, versions: getPendingLegal() })
          else setFailure(failed)
          if (failed.kind === 'account') void invalidateIdentityMe()
          throw error
        }
      },
    })

  return {
    isBusy: joining.isStill,
    failure,
    submit,
    clearFailure: () => setFailure(null),
    /** The terms to accept before the same can be sent again. */
    terms: refused && {
      versions: refused.versions,
      accept: () => void submit(refused.attempt),
      close: (text?: 'setup2.serverMsg' | 'terms.refusedAgain') => {
        setRefused(undefined)
        if (text) setFailure({ kind: 'said', text })
      },
    },
  }
}
